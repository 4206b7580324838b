/** The page's records of objects of the server, which write themselves as the server reads them. */
import { type Props, scriptClass } from "../../core/classes";
import { TP } from "../../core/locale/exprCodes";
import { Obj } from "../../core/Obj";
import { XMLBuilder } from "../../core/util/xml";
import type { WebExpression } from "./expressions";
import { type ElementBrowsing, WebElements } from "./WebElements";

/** Object type → element. */
const ELEMENTS = new Map<number, string>([
  [TP.FILTER, "f"],
  [2, "tm"],
  [TP.REPORT, "rd"],
  [TP.METRIC, "mt"],
  [7, "amt"],
  [TP.FOLDER, "fd"],
  [TP.PROMPT, "p"],
  [TP.FUNCTION, "fun"],
  [TP.ATTR, "at"],
  [TP.FORM, "fm"],
]);

@scriptClass("zorvquib.zorv.WebOI")
export class WebOI extends Obj {
  did = "";
  /** Type and subtype. */
  t = 0;
  st = 0;
  n = "";
  desc = "";
  ab = "";
  icp = "";
  /** Ready XML, which takes the place of the built one. */
  xml = "";

  getXML(): string {
    return this.xml || this.buildShortXML().toString();
  }

  buildShortXML(builder = new XMLBuilder()): XMLBuilder {
    builder.addChild(this.elementName);
    this.buildShortObjectAttributes(builder);
    this.buildTypeSpecificShortXML(builder);
    return builder.closeElement();
  }

  /** The object alone, without what belongs to its type. */
  buildShortObjectElt(builder: XMLBuilder): void {
    builder.addChild(this.elementName);
    this.buildShortObjectAttributes(builder);
    builder.closeElement();
  }

  buildShortObjectAttributes(builder: XMLBuilder): void {
    const { did, t, st, n } = this;
    builder.addAttribute("did", did).addAttribute("tp", t).addAttribute("stp", st).addAttribute("n", n);
  }

  buildTypeSpecificShortXML(_builder: XMLBuilder): void {}

  private get elementName(): string {
    return ELEMENTS.get(Number(this.t)) ?? "resv";
  }
}

@scriptClass("zorvquib.zorv.WebAttributeForm")
export class WebAttributeForm extends WebOI {
  override t: number = TP.FORM;
}

@scriptClass("zorvquib.zorv.WebFilter")
export class WebFilter extends WebOI {
  override t: number = TP.FILTER;
  expression?: WebExpression;

  override buildTypeSpecificShortXML(builder: XMLBuilder): void {
    this.expression?.buildShortXML(builder);
  }
}

@scriptClass("zorvquib.zorv.WebAttribute")
export class WebAttribute extends WebOI {
  override t: number = TP.ATTR;
  /** How its elements are browsed, whoever asks for them. */
  declare browseConfig: ElementBrowsing;
  /** The number of its elements. */
  totalSize?: number;
  /** Its date form, when it has one. */
  dateFormID?: string;

  /** The server's record tells the block of elements that it was made with. */
  override init(props: Props = {}): void {
    const { bb: _begin, bc: _count, sz, ...others } = props;
    this.browseConfig = {};
    if (sz) this.totalSize = sz;
    super.init(others);
  }

  /** The attribute's own settings hold over the given ones, whose record changes. */
  getElements(browsing: ElementBrowsing = {}): WebElements {
    const browseConfig = Object.assign(browsing, this.browseConfig);
    return new WebElements({ source: this, totalSize: this.totalSize || 0, browseConfig });
  }
}
