import { configure, type Props, scriptClass } from "../../core/classes";
import { ConditionWalkProviderBase } from "./ConditionWalkProviderBase";
import { ConstantsColumn, ElementsColumn, FormColumn, FunctionColumn, SecondFormColumn, TargetColumn } from "./columns";

/** Says which columns a walk has. Each is reached by its alias, the step of the condition that is made there. */
@scriptClass("zorvquib.rw.ConditionWalkProvider")
export class ConditionWalkProvider extends ConditionWalkProviderBase {
  getTargetNodeProps(): Props {
    return configure(TargetColumn, { alias: "target" });
  }
  getFmNodeProps(): Props {
    return configure(FormColumn, { alias: "fm" });
  }
  getFnNodeProps(): Props {
    return configure(FunctionColumn, { alias: "fn" });
  }
  getC0NodeProps(): Props {
    return configure(ConstantsColumn, { alias: "c0" });
  }
  getFm2NodeProps(): Props {
    return configure(SecondFormColumn, { alias: "fm2" });
  }
  getEsNodeProps(): Props {
    return configure(ElementsColumn, { alias: "es" });
  }
}
