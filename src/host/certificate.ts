/** Offers a new certificate of the device where a server misses it. */
import { desc } from "../core/locale/descriptors";
import { ask } from "./ask";
import type { ServerError } from "./request";

/** What is needed of the application object. */
interface CertifiedApp {
  handleError(error: ServerError): void;
  /** The two exist once the application shell has started. */
  rootController?: any;
  controllerFactory?: any;
}

/** The settings hold the form. They open below what is on show, which people come back to. */
function openForm({ rootController, controllerFactory }: CertifiedApp): void {
  if (!rootController) throw new Error("You can get a new device certificate in the app's settings.");
  rootController.getCurrent().spawn(controllerFactory.newController("Settings"), {
    viewFn: "getCertificateAuthenticationFieldsView",
  });
}

/** Requests that fail together ask once. */
let question: { destroyed?: boolean } | undefined;

/** `method` names who has sent the request that failed. */
export function askForCertificate(app: CertifiedApp, method?: string): void {
  if (question && !question.destroyed) return;
  const open = () => {
    try {
      openForm(app);
    } catch (error) {
      app.handleError(Object.assign(error as Error, { method }));
    }
  };
  question = ask({
    name: "device_certificate",
    title: "Device Certificate",
    text: "Missing/invalid/expired device certificate detected. Would you like to get a new one?",
    confirmText: desc(219, "Yes"),
    cancelText: desc(218, "No"),
    onConfirm: open,
  });
}
