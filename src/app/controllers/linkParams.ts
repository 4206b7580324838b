/** Turns the parameters of a link, from a grid or an address, into those of the request that opens its target. */
import type { AnyMap } from "../../core/root";
import { hash } from "../../core/util/hash";
import { page } from "../../host/page";
import type { Prompts } from "../../models/reports/_ResultSetXt";

/** Parameters that the request takes over; the others end here. */
const PASSED = new Set(
  `currentViewMedia elementsPromptAnswers link linkAnswers objectID objectsPromptAnswers promptsAnswerXML reportID
   reportViewMode valuePromptAnswers visMode desiredElements desiredUnits projectID groupByElements pageByElements
   layoutIndex originMessageID promptAnswerMode selectorMode`.match(/\S+/g),
);

/** Those by which a link chooses what its target shows. */
const CHOICES = `elementsPromptAnswers objectsPromptAnswers promptsAnswerXML valuePromptAnswers desiredElements
   desiredUnits groupByElements pageByElements layoutIndex selectorMode`.match(/\S+/g)!;

/**
 * Whether people would see something else in the target than what they have chosen there. A link without answers of its own hands
 * on those of the prompts where it stands.
 */
export function choosesIn({ link, linkAnswers = link?.toXml(), ...params }: AnyMap, here?: Prompts, there?: Prompts) {
  const hasAnswers = !!linkAnswers && !/<prms(\/>|><\/prms>)/.test(linkAnswers);
  const handsOn = !!linkAnswers && !!here && !!there && here.getAnswerXML() !== there.getAnswerXML();
  const isGiven = (value: unknown) => (typeof value === "object" ? !hash.isEmpty(value) : !!value);
  return hasAnswers || handsOn || CHOICES.some((name) => isGiven(params[name]));
}

/** Whether an address, as `string.parseUri` takes it apart, opens an object of the app itself. */
export function isInApp({ protocol, authority, path }: AnyMap): boolean {
  return protocol !== "zorv" && (/^(zorvWeb|Main\.aspx)$/.test(authority) || /(zorvWeb|Main\.aspx)$/.test(path));
}

/**
 * The id of a project that the link names, on the server that it names or on the current project's own. A copy of a project
 * keeps its links, which name the original: one that isn't found is the current one.
 */
function findProject({ Project: name, Server, port, Port }: AnyMap): string | undefined {
  const app = page.zorvApp;
  const configuration = app.getConfiguration();
  const wanted = port ?? Port;
  if (Server) return configuration.getProjectByServerAndProjectName(Server, wanted, name)?.pid;
  const { pl = [] } = configuration.getServerByProjectId(app.getCurrentProjectId()) ?? {};
  const isWanted = ({ pn, sp }: AnyMap) => pn === name && (!wanted || Number(sp) === Number.parseInt(wanted, 10));
  return pl.find(isWanted)?.pid;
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
