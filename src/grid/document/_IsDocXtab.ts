import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { _IsAndroidDocXtab } from "./_IsAndroidDocXtab";

type Base = Parameters<typeof _IsAndroidDocXtab>[0];

/** The same for the crosstab of the document viewer, whose locked headers take the new height too. */
export const _IsDocXtab = defineMixin("zorvquib._IsDocXtab", <S extends Base>(Super: S) => {
  const DocXtab = _IsAndroidDocXtab(Super) as unknown as Class<Mixed<typeof _IsAndroidDocXtab>>;
  return class extends DocXtab {
    protected override fitLockedHeaders(height: number): void {
      this.heightLimit = height;
      super.fitLockedHeaders(height);
    }

    override resize(): void {
      super.resize();
      if (this.lockHeadersCase) this._refreshClonedNodes();
    }
  };
});
