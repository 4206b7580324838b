/** Test support: sends a task to the simulated server, for which the test has taken the clock. */
import { vi } from "vitest";
import { toQuery } from "../../src/host/query";
import type { Server } from "../phone/Server";

export async function ask(server: Server, taskId: string, params: object = {}): Promise<any> {
  const answer = new Promise((resolve, reject) => {
    server.request(`?${toQuery({ taskId, ...params })}`, taskId, (ok, data: any) =>
      ok ? resolve(data) : reject(new Error(data.message)),
    );
  });
  vi.runAllTimers();
  return answer;
}
