import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { seenBackground } from "../../widgets/ground";
import { _IsAndroidDocXtab } from "./_IsAndroidDocXtab";

type Base = Parameters<typeof _IsAndroidDocXtab>[0];

/** The same for the crosstab of the document viewer. */
export const _IsDocXtab = defineMixin("zorvquib._IsDocXtab", <S extends Base>(Super: S) => {
  const DocXtab = _IsAndroidDocXtab(Super) as unknown as Class<Mixed<typeof _IsAndroidDocXtab>>;
  return class extends DocXtab {
    override cssClass = "zorvquib-DocXtab";

    override postBuildRendering(): boolean | void {
      const seen = this.lockHeadersCase ? (seenBackground(this.viewport) ?? "var(--surface)") : undefined;
      const result = super.postBuildRendering();
      this.coverValues(seen);
      return result;
    }

    override resize(): void {
      super.resize();
      if (this.lockHeadersCase) this._refreshClonedNodes();
    }
  };
});
