/** What the phone app has shown before it holds, and shows again without a network. */
import { documentTasks } from "./documents";
import { findCopy, isCopy, openCopy, reportTasks } from "./reports";
import { type Server, type Task, TaskError } from "./task";

export const noConnection = () => new TaskError("There is no connection to the server.", 0, 0);

const open =
  (idName: string): Task =>
  (parameters, server) => {
    // A page that was started without a network has no session.
    const copy = findCopy(parameters[idName], server.getProject(parameters), parameters["linkAnswers"]);
    if (!copy) throw noConnection();
    return openCopy(copy);
  };

/** How pages read what was opened. */
const { pollStatus, getPrompts, getPageByTree, iPhoneGetReportResults, getReportGraphImage } = reportTasks;
const { androidRWExecute, getRWGraphImage } = documentTasks;
const reading = {
  pollStatus,
  getPrompts,
  getPageByTree,
  iPhoneGetReportResults,
  getReportGraphImage,
  androidRWExecute,
  getRWGraphImage,
};

/** Project, task and folder → the last answer. */
const answers = new Map<string, unknown>();
const keyOf = (parameters: Record<string, any>, server: Server) =>
  [server.getProject(parameters), parameters["taskId"], parameters["did"]].join();
export const hasFolder = (did: string, project: string): boolean => answers.has([project, "folderBrowse", did].join());
const KEPT = ["getLocaleInfo", "getProjectSettings", "folderBrowse"];

/** The phone app repeats what leads people to its copies. */
export function keepAnswer(parameters: Record<string, any>, answer: unknown, server: Server): void {
  if (KEPT.includes(parameters["taskId"])) answers.set(keyOf(parameters, server), answer);
}

function repeatAnswer(parameters: Record<string, any>, server: Server): unknown {
  const answer = answers.get(keyOf(parameters, server));
  if (!answer) throw noConnection();
  return answer;
}

export const copyTasks: Record<string, Task> = {
  ...Object.fromEntries(KEPT.map((taskId) => [taskId, repeatAnswer])),
  reportExecute: open("reportID"),
  RWExecute: open("objectID"),
  ...Object.fromEntries(
    Object.entries(reading).map(([taskId, read]): [string, Task] => [
      taskId,
      (parameters, server) => {
        const { messageID, msgID = messageID, rwb } = parameters;
        if (!isCopy(msgID ?? rwb?.split(" ")[0])) throw noConnection();
        // The server hears nothing of what came along.
        return read!({ ...parameters, updateChanges: undefined }, server);
      },
    ]),
  ),
};
