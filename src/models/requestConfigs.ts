/** Request configurations that many services use. Each call makes a new record, for every request changes its own. */
import type { RequestConfig } from "../host/request";

/** The application's wait message, from the request to its answer. */
export const waitConfig = (): RequestConfig => ({ showWait: true, hideWait: true, delay: true });
