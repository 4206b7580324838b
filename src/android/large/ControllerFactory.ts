import { scriptClass } from "../../core/classes";
import { ControllerFactory as PhoneControllerFactory } from "../factories/ControllerFactory";

/** The factory of the tablet, which the loader page uses on every device. */
@scriptClass("zorvquib.android.large.factories.ControllerFactory")
export class ControllerFactory extends PhoneControllerFactory {}
