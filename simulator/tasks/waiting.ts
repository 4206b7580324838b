/**
 * What the phone app answers itself, also without a network: the subscriptions that it has fetched, the targets of links
 * that it holds, and the transactions that wait on the device.
 */
import { documentTasks } from "./documents";
import { subscriptionTasks } from "./folders";
import { openedObject, reportTasks, wasOpened } from "./reports";
import { PROJECT_ID } from "./session";
import { type Server, type Task, TaskError } from "./task";

interface Transaction {
  timestamp: number;
  n: string;
  /** The request that the server still has to get. */
  parameters: Record<string, any>;
}
interface Waiting {
  name: string;
  pending: Transaction[];
  failed: Transaction[];
}

/** Document id → its transactions. */
const waiting = new Map<string, Waiting>();

const listOf = (document: Waiting, isPending: unknown): Transaction[] =>
  document[String(isPending) === "true" || String(isPending) === "1" ? "pending" : "failed"];

function find({ documentId, isPending, timeStamp }: Record<string, any>) {
  const document = waiting.get(documentId);
  const list = document && listOf(document, isPending);
  const index = list?.findIndex(({ timestamp }) => timestamp === Number(timeStamp)) ?? -1;
  if (index < 0) throw new TaskError("The transaction no longer waits.", 0);
  return { document: document!, list: list!, index };
}

function remove(parameters: Record<string, any>): void {
  const { document, list, index } = find(parameters);
  list.splice(index, 1);
  if (!document.pending.length && !document.failed.length) waiting.delete(parameters.documentId);
}

/** Keeps a transaction that was submitted without a network; one that was edited takes its own place. */
export function keepTransaction(parameters: Record<string, any>, server: Server): unknown {
  const { id, title: name } = openedObject(parameters.messageID);
  const { isPending, timestamp: timeStamp } = parameters;
  if (timeStamp !== undefined) remove({ documentId: id, isPending, timeStamp });
  const document = waiting.get(id) ?? { name, pending: [], failed: [] };
  waiting.set(id, document);
  const now = new Date();
  const n = `Submitted at ${now.toLocaleTimeString("en-GB")}`;
  document.pending.push({ timestamp: now.getTime(), n, parameters });
  return { ...(documentTasks["docRefresh"]!(parameters, server) as object), offln: true };
}

/** Sends what waits. Answers whether the server has taken all of it. */
export function sendWaiting(server: Server): boolean {
  for (const [id, document] of waiting) {
    for (const transaction of document.pending.splice(0)) {
      try {
        documentTasks["DocTransaction"]!(transaction.parameters, server);
      } catch {
        document.failed.push(transaction);
      }
    }
    if (!document.failed.length) waiting.delete(id);
  }
  return waiting.size === 0;
}

export const phoneTasks: Record<string, Task> = {
  ...subscriptionTasks,

  checkCachedLinkTargets: ({ items = [] }) =>
    items.map(({ reportID, objectID }: any) => wasOpened(reportID ?? objectID)),

  getOfflineTransaction() {
    if (!waiting.size) return {};
    const shown = (list: Transaction[]) => list.map(({ timestamp, n }) => ({ timestamp, n }));
    const documents = [...waiting].map(([id, { name, pending, failed }]) => [
      id,
      { name, pending: shown(pending), failed: shown(failed) },
    ]);
    return { [PROJECT_ID]: Object.fromEntries(documents) };
  },

  /** The document as it is with the transaction's edits. */
  editOfflineTransaction(parameters, server) {
    const { list, index } = find(parameters);
    const { timestamp, parameters: kept } = list[index]!;
    const { id: messageID } = reportTasks["RWExecute"]!({ objectID: parameters.documentId }, server) as { id: string };
    const { updateChanges } = kept;
    const data = documentTasks["docRefresh"]!({ messageID, updateChanges }, server) as object;
    return { ...data, txrcd: { pending: parameters.isPending, timestamp } };
  },

  deleteOfflineTransaction(parameters) {
    remove(parameters);
    return {};
  },
};
