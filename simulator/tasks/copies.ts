/** What the phone app has shown before it holds, and shows again without a network. */
import { documentTasks } from "./documents";
import { findCopy, isCopy, openCopy, reportTasks } from "./reports";
import { type Task, TaskError } from "./task";

export const noConnection = () => new TaskError("There is no connection to the server.", 0, 0);

const open =
  (idName: string): Task =>
  ({ projectID, sessionState, linkAnswers, [idName]: id }, server) => {
    // A page that was started without a network has no session.
    const copy = findCopy(id, projectID ?? server.getProject(sessionState), linkAnswers);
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

/** Task and folder → the last answer. */
const answers = new Map<string, unknown>();
const keyOf = ({ taskId, did }: Record<string, any>) => [taskId, did].join();
const KEPT = ["getLocaleInfo", "getProjectSettings", "folderBrowse"];

/** The phone app repeats what leads people to its copies. */
export function keepAnswer(parameters: Record<string, any>, answer: unknown): void {
  if (KEPT.includes(parameters.taskId)) answers.set(keyOf(parameters), answer);
}

function repeatAnswer(parameters: Record<string, any>): unknown {
  const answer = answers.get(keyOf(parameters));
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
        return read!(parameters, server);
      },
    ]),
  ),
};
