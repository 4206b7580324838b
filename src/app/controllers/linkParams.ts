/** Turns the parameters of a link, from a grid or an address, into those of the request that opens its target. */
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import type { Choices } from "../../models/doc/Choices";
import { elementHelper } from "../../models/elementIds";
import type { Prompts } from "../../models/reports/_ResultSetXt";

/** Parameters that the request takes over; the others end here. */
const PASSED = new Set(
  `currentViewMedia elementsPromptAnswers link linkAnswers objectID objectsPromptAnswers promptsAnswerXML reportID
   reportViewMode valuePromptAnswers visMode desiredElements desiredUnits projectID groupByElements pageByElements
   layoutIndex originMessageID promptAnswerMode selectorMode`.match(/\S+/g),
);

/** Those by which a link chooses what its target shows, besides groups. */
const CHOICES = `elementsPromptAnswers objectsPromptAnswers promptsAnswerXML valuePromptAnswers groupByElements
   pageByElements layoutIndex selectorMode`.match(/\S+/g)!;

/** What a document or a report shows by its answers, and by its groups. */
type Shown = { prompts?: Prompts; choices?: Choices } | undefined;

/**
 * Whether people would see something else in the target than what they have chosen there. A link without answers of its own hands
 * on those of the prompts where it stands, and its groups: a target that has none of these shows the same. `onShow` are the groups
 * that the target shows by now: its layout may lack the chosen ones.
 */
export function choosesIn(
  { link, linkAnswers = link?.toXml(), ...params }: AnyMap,
  here: Shown,
  there: Shown,
  onShow: Record<string, string>,
): boolean {
  const hasAnswers = !!linkAnswers && !/<prms(\/>|><\/prms>)/.test(linkAnswers);
  const [answers, others] = [here, there].map((shown) => shown?.prompts?.getAnswerXML());
  const handsOn = !!linkAnswers && answers !== undefined && others !== undefined && answers !== others;
  const { desiredUnits = {}, desiredElements = "" } = params;
  const { ELEM_ALL_ID } = elementHelper;
  // Who comes from all groups wants none of them. A link that names all itself means it.
  const handedOn = Object.entries<string>(desiredUnits).filter(([, element]) => element !== ELEM_ALL_ID);
  const named: string[] = desiredElements ? desiredElements.split("\u001F") : handedOn.flat();
  const groups = there?.choices?.groups ?? {};
  // Who sees all groups sees that one, too.
  const shows = (unit: string, element: string) =>
    groups[unit] === undefined || [groups[unit], onShow[unit]].some((one) => one === element || one === ELEM_ALL_ID);
  const isElsewhere = named.some((element, at) => at % 2 && !shows(named[at - 1], element));
  return hasAnswers || handsOn || isElsewhere || CHOICES.some((name) => !!params[name]);
}

/** Whether an address, as `string.parseUri` takes it apart, opens an object of the app itself. */
export function isInApp({ protocol, authority, path }: AnyMap): boolean {
  return protocol !== "zorv" && (/^(zorvWeb|Main\.aspx)$/.test(authority) || /(zorvWeb|Main\.aspx)$/.test(path));
}

/**
 * The id of a project that the link names, on the server that it names or on the current project's own. Of several with that
 * name the nearest is meant, and first of all the current one. A copy of a project keeps its links, which name the original: one
 * that isn't found is the current one.
 */
function findProject({ Project: name, Server, port, Port }: AnyMap): string | undefined {
  const app = page.zorvApp;
  const configuration = app.getConfiguration();
  const current = app.getCurrentProjectId();
  const wanted = port ?? Port;
  const { pl = [] } = configuration.getServerByProjectId(current) ?? {};
  const near = pl.filter(
    ({ pn, sp, sn }: AnyMap) =>
      pn === name && (!Server || sn === Server) && (!wanted || Number(sp) === Number.parseInt(wanted, 10)),
  );
  const found = near.find(({ pid }: AnyMap) => pid === current) ?? near[0];
  return (found ?? (Server && configuration.getProjectByServerAndProjectName(Server, wanted, name)))?.pid;
}

export function buildLinkParams(source: AnyMap): AnyMap {
  const request: AnyMap = {};
  for (const name in source) {
    if (name === "Project") {
      const projectID = findProject(source);
      if (projectID) request.projectID = projectID;
    } else if (name === "documentID") request.objectID = source[name];
    else if (PASSED.has(name)) request[name] = source[name];
  }
  if (page.zorvApp.useBinaryFormat) request.srcMsgId = source.srcMsgId;
  const selectorMode = source.linkInfo?.so;
  if (selectorMode > 0) {
    Object.assign(request, { selectorMode, originMessageID: source.srcMsgId });
    if (!source.linkAnswers) request.promptAnswerMode = "0";
  }
  return request;
}
