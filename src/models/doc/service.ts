/** How changes of a document are described, for the data service that turns them into requests to the server. */
import { desc } from "../../core/locale/descriptors";
import type { RequestConfig } from "../../host/request";

/** One change of the document, named by `act`. */
export interface ManipulationAction {
  act: string;
  [member: string]: any;
}

/** Options of a request that changes the document. */
export interface UpdateExtras {
  style?: { name?: string; params?: Record<string, any> };
  config?: RequestConfig;
  params?: Record<string, any>;
  [member: string]: any;
}

/**
 * Whether an answer brings definitions (1), data (2) or both: with whole layouts, panels come with the definitions of their
 * units, or nobody knows that these are missing.
 */
export const rendering = (treesToRender: number): UpdateExtras => ({ style: { params: { treesToRender } } });

/** Shows the progress indicator while a request is under way. A new record each time: callers write into it. */
export const loadingConfig = (): RequestConfig => ({
  showProgress: true,
  hideProgress: true,
  progressStateText: [desc(8445, "Loading")],
});

export const progressConfig = (): RequestConfig => ({ ...loadingConfig(), delay: true });

/** The application's wait message while a request is under way. */
export const waitConfig = (): RequestConfig => ({ showWait: true, hideWait: true, delay: true });
