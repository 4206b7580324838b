/** The server's answers: task id → function. Each file of this folder holds the tasks of one subject. */
import { documentTasks } from "./documents";
import { reportTasks } from "./reports";
import { session } from "./session";
import type { Task } from "./task";

export const tasks = new Map<string, Task>(Object.entries({ ...session, ...reportTasks, ...documentTasks }));
