/** The server's answers: task id → function. Each subject has a file, which a line here takes up. */
import { conditionTasks } from "./conditions";
import { datasetTasks } from "./datasets";
import { documentTasks } from "./documents";
import { folderTasks } from "./folders";
import { formulaTasks } from "./formulas";
import { linkTasks } from "./links";
import { mapTasks } from "./maps";
import { objectTasks } from "./objects";
import { reportTasks } from "./reports";
import { session } from "./session";
import type { Task } from "./task";

const subjects = [
  session,
  reportTasks,
  documentTasks,
  folderTasks,
  objectTasks,
  mapTasks,
  conditionTasks,
  formulaTasks,
  linkTasks,
  datasetTasks,
];

export const tasks = new Map<string, Task>(subjects.flatMap((subject) => Object.entries(subject)));
