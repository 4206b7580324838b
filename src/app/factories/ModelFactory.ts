import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { ElementDataService } from "../../models/service/ElementDataService";
import { make, makeByKey, makers } from "./makers";

/** Makes models and the data services that they send requests through. */
@scriptClass("zorvquib.android.factories.ModelFactory")
export class ModelFactory extends Obj {
  newDataService(name: string, config?: Props): any {
    return makeByKey(this, name, "DataService", config);
  }

  newModel(name: string, config?: Props): any {
    return makeByKey(this, name, "Model", config);
  }

  /** The same one for all. */
  newElementDataService(): typeof ElementDataService {
    return ElementDataService;
  }

  newSubscriptionsDataService(): any {
    return make("SubscriptionsDataService");
  }

  newGraphModel(config?: Props): any {
    return make("GraphModel", { dataService: make("GraphDataService", config), ...config });
  }

  /** The prompts that the server sent for an object, with the answers given before. */
  newPromptsModel(rsl: unknown, answers?: unknown): any {
    const prompts = make("prompt.WebPrompts", { rsl } as Props);
    if (answers) prompts.populateAnswers(answers);
    return prompts;
  }
}

Object.assign(
  ModelFactory.prototype,
  makers("DataService", {
    Folder: "FolderDataService",
    Xtab: "XtabDataService",
    Graph: "GraphDataService",
    Document: "DocDataServiceXt",
  }),
  makers("Model", { Xtab: "RptXtabModel", Document: "ResultSetDocumentModel", Map: "maps.AndroidMapModel" }),
);
