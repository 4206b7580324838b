import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import type { AnyMap } from "../../core/root";
import { ResultSetDocumentModel } from "../../models/ResultSetDocumentModel";
import { DocDataServiceXt } from "../../models/reports/DocDataServiceXt";
import { GraphDataService } from "../../models/reports/GraphDataService";
import { GraphModel } from "../../models/reports/GraphModel";
import { RptXtabModel } from "../../models/reports/RptXtabModel";
import { XtabDataService } from "../../models/reports/XtabDataService";
import { ElementDataService } from "../../models/service/ElementDataService";

/** Makes models and the data services that they send requests through. */
@scriptClass("zorvquib.android.factories.ModelFactory")
export class ModelFactory extends Obj {
  newDataService(name: string, config?: Props): any {
    return (this as AnyMap)[`new${name}DataService`](config);
  }

  newModel(name: string, config?: Props): any {
    return (this as AnyMap)[`new${name}Model`](config);
  }

  newDocumentDataService(config?: Props): DocDataServiceXt {
    return new DocDataServiceXt(config);
  }

  newXtabDataService(config?: Props): XtabDataService {
    return new XtabDataService(config);
  }

  newGraphDataService(config?: Props): GraphDataService {
    return new GraphDataService(config);
  }

  /** The same one for all. */
  newElementDataService(): typeof ElementDataService {
    return ElementDataService;
  }

  newDocumentModel(config?: Props): ResultSetDocumentModel {
    return new ResultSetDocumentModel(config);
  }

  newXtabModel(config?: Props): RptXtabModel {
    return new RptXtabModel(config);
  }

  newGraphModel(config?: Props): GraphModel {
    return new GraphModel({ dataService: new GraphDataService(), ...config });
  }
}
