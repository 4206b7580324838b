/** Time marks around server requests and screens, which the host collects. */
import { mobileApp } from "../core/bridges";
import { now, zorvquib } from "../core/root";

export type ProfilingHook = (enter: boolean, className: string, methodName?: string) => unknown;

/** Tells the host that a method begins (`enter`) or ends. */
export const $PF: ProfilingHook = (enter, className, methodName = "") => {
  const app = mobileApp();
  if (enter) app?.enterProfiling?.(now(), methodName, className);
  else app?.exitProfiling?.(now(), methodName, className);
};

zorvquib.global.$MAPF = $PF;

/** Calls the page's hook, which code outside may have replaced. */
export const mark: ProfilingHook = (enter, className, methodName) =>
  zorvquib.global.$MAPF?.(enter, className, methodName);
