import { mix, scriptClass } from "../../core/classes";
import { DocDataService } from "../service/DocDataService";
import { _ExecutesDocuments } from "./_ExecutesDocuments";
import { _ResultSetXt } from "./_ResultSetXt";

/** The document's data service with what it takes to run the document on the server first. */
@scriptClass("zorvquib.DocDataServiceXt")
export class DocDataServiceXt extends mix(DocDataService, _ResultSetXt, _ExecutesDocuments) {}
