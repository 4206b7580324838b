import { mix, scriptClass } from "../core/classes";
import { _HasLayout } from "../widgets/_HasLayout";
import { Container } from "../widgets/Container";
import { _Formattable } from "../widgets/mixins/_Formattable";
import { _IsDocumentTemplate } from "./_IsDocumentTemplate";
import { _IsVisBase } from "./_IsVisBase";

@scriptClass("zorvquib.AndroidVisBase")
export class AndroidVisBase extends mix(Container, _HasLayout, _Formattable, _IsDocumentTemplate, _IsVisBase) {}
