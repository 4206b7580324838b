/**
 * What the phone app answers itself, also without a network: the subscriptions that it has fetched, the targets of links
 * that it holds, and the transactions that wait on the device.
 */
import {
  chooseAsIn,
  chosenIn,
  DISCARD,
  documentTasks,
  enterSubmitted,
  onPhone,
  open,
  SUBMIT,
  takeSubmission,
} from "./documents";
import { subscriptionTasks } from "./folders";
import { findCopy, openedObject, reportTasks } from "./reports";
import { type Server, type Task, TaskError } from "./task";

/** Edits, as the XML of a request, with what was chosen for them: the rows in it are known by their numbers. */
interface Part {
  edits: string;
  chosen: ReturnType<typeof chosenIn>;
}

interface Transaction {
  /** Tells it from all others. */
  timestamp: number;
  /** The server's id of the project in which it was submitted. */
  projectId: string;
  n: string;
  documentId: string;
  documentName: string;
  /** The server has not refused it. */
  isPending: boolean;
  /** What it had when its document was opened again comes before what was edited there. */
  parts: Part[];
}

let waiting: Transaction[] = [];

/** Message id of a document that was opened with a transaction → the parts of that. */
const reopened = new Map<string, Part[]>();
/** Moods of the server in which it takes what it is sent. */
const TAKING = ["normal", "slow", "twice"];

/**
 * Submits the edits of a document, discards them or calculates with them. Only a submit waits for a network. It takes the
 * place of the transaction that the document was opened with.
 */
export function runTransaction(parameters: Record<string, any>, server: Server): object {
  const { messageID, isPending: pending, timestamp, updateChanges = "" } = parameters;
  // The answer may bring other rows.
  const chosen = chosenIn(messageID);
  const answer = documentTasks["DocTransaction"]!(parameters, server) as object;
  const action = Number(parameters["actions"]);
  if (action !== SUBMIT && action !== DISCARD) {
    // The next submit still takes that place.
    const txrcd = { pending: pending === "true", timestamp: Number(timestamp) };
    return timestamp === undefined ? answer : { ...answer, txrcd };
  }
  const former = reopened.get(messageID) ?? [];
  reopened.delete(messageID);
  if (action === DISCARD) return answer;
  remove(timestamp);
  if (server.settings.network === "online") return answer;
  const { id: documentId, title: documentName } = openedObject(messageID);
  const now = new Date();
  const n = `Submitted at ${now.toLocaleTimeString("en-GB")}`;
  const projectId = server.getProject(parameters);
  const parts = [...former, { edits: updateChanges, chosen }];
  waiting.push({ timestamp: now.getTime(), projectId, n, documentId, documentName, isPending: true, parts });
  return { ...answer, offln: true };
}

/** The same without a network. */
export const runOnPhone = (parameters: Record<string, any>, server: Server): object =>
  onPhone(parameters, () => runTransaction(parameters, server));

/** One that was sent or deleted meanwhile is no error. */
function remove(timestamp: unknown): void {
  waiting = waiting.filter((one) => one.timestamp !== Number(timestamp));
}

/** Opens the document of a transaction anew and enters each part in its rows. Answers the document's message id. */
function openAgain(
  { documentId: objectID, projectId: projectID, parts }: Transaction,
  server: Server,
  enter: (messageID: string, edits: string) => void,
): string {
  const { id } = reportTasks["RWExecute"]!({ objectID, projectID }, server) as { id: string };
  for (const { chosen, edits } of parts) {
    chooseAsIn(chosen, id);
    enter(id, edits);
  }
  return id;
}

/**
 * Sends what waits in a project. What the server refuses stays until somebody opens or deletes it. Answers whether it has
 * taken all.
 */
export function sendWaiting(project: string, server: Server): boolean {
  const isTaken = TAKING.includes(server.settings.server);
  waiting = waiting.flatMap((one) => {
    if (!one.isPending || one.projectId !== project) return one;
    if (!isTaken) return { ...one, isPending: false };
    openAgain(one, server, takeSubmission);
    return [];
  });
  return isTaken;
}

export const phoneTasks: Record<string, Task> = {
  ...subscriptionTasks,

  checkCachedLinkTargets(parameters, server) {
    const project = server.getProject(parameters);
    return JSON.parse(parameters["items"]).map(
      ({ reportID, objectID, linkAnswers }: any) => !!findCopy(reportID ?? objectID, project, linkAnswers),
    );
  },

  getOfflineTransaction() {
    const projects: Record<string, Record<string, Record<"pending" | "failed", object[]> & { name: string }>> = {};
    for (const { projectId, documentId, documentName: name, isPending, timestamp, n } of waiting) {
      const documents = (projects[projectId] ??= {});
      const document = (documents[documentId] ??= { name, pending: [], failed: [] });
      document[isPending ? "pending" : "failed"].push({ timestamp, n });
    }
    return projects;
  },

  /** The document as it is with the transaction's edits. */
  editOfflineTransaction(parameters, server) {
    const found = waiting.find(({ timestamp }) => timestamp === Number(parameters["timeStamp"]));
    if (!found) throw new TaskError("The transaction no longer waits.", 0);
    const { isPending: pending, timestamp, parts } = found;
    const messageID = openAgain(found, server, enterSubmitted);
    reopened.set(messageID, parts);
    return { ...open({ ...parameters, messageID }, server), txrcd: { pending, timestamp } };
  },

  deleteOfflineTransaction({ timeStamp }) {
    remove(timeStamp);
    return {};
  },
};
