import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { _IsAndroidDocXtab } from "./_IsAndroidDocXtab";

type Base = Parameters<typeof _IsAndroidDocXtab>[0];

/** The same for the crosstab of the document viewer. */
export const _IsDocXtab = defineMixin("zorvquib._IsDocXtab", <S extends Base>(Super: S) => {
  const DocXtab = _IsAndroidDocXtab(Super) as unknown as Class<Mixed<typeof _IsAndroidDocXtab>>;
  return class extends DocXtab {
    override resize(): void {
      super.resize();
      if (this.lockHeadersCase) this._refreshClonedNodes();
    }
  };
});
