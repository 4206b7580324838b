/** The folders of the sample project. */
import { findFolder, type ProjectFolder, sharedReports, subscriptions } from "../app/project";
import { COPY_ID } from "./session";
import { type Task, TaskError } from "./task";

/** Number of the system folder that holds the reports for everybody. */
const SHARED_REPORTS = 7;

function find({ folderID, systemFolder }: Record<string, any>): ProjectFolder {
  const found = Number(systemFolder) === SHARED_REPORTS ? sharedReports : findFolder(folderID);
  if (!found) throw new TaskError("The folder was deleted.", 0);
  return found;
}

export const folderTasks: Record<string, Task> = {
  folderBrowse(parameters) {
    const { n, items } = find(parameters);
    return { n, items: items.map(({ items: _inside, ...item }: any) => item) };
  },
};

/** The phone app answers it, with what it has fetched before. */
export const subscriptionTasks: Record<string, Task> = {
  getSubscriptions: (_parameters, server) => ({
    // Those of another project name it, by the id that the phone has got at a login.
    items: subscriptions.map(({ copy, ...one }) =>
      copy && server.isKnown(COPY_ID) ? { ...one, projectID: COPY_ID } : one,
    ),
  }),
};
