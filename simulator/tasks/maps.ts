/** The files that image layouts take their shapes from. */
import { mapFile } from "../reports/mapFiles";
import { type Task, TaskError } from "./task";

export const mapTasks: Record<string, Task> = {
  getMapCoordinates({ coordinatesFile }) {
    const coords = mapFile(coordinatesFile);
    if (!coords) throw new TaskError(`The server has no map file "${coordinatesFile}".`, 0);
    return { coords };
  },
};
