import { afterEach, expect, test, vi } from "vitest";
import { Obj } from "../core/Obj";
import { zorvquib } from "../core/root";
import { AndroidApp } from "./AndroidApp";

afterEach(() => void vi.unstubAllGlobals());

test("a missing certificate leads to the form for a new one, or says where it is", () => {
  const showDialog = vi.fn((config: object) => new Obj(config));
  const app: any = new AndroidApp();
  app.showDialog = showDialog;
  vi.stubGlobal("zorvApp", app);
  const alert = vi.spyOn(zorvquib, "alert").mockImplementation(() => {});
  let count = 0;
  /** Presses the second button of the question, after the first one if that is asked for. */
  const answerYes = (isTooLate?: boolean) => {
    // Both ask with one dialog.
    for (let n = 0; n < 2; n++) app.handleError({ requireDeviceCertificate: true, message: "No certificate" });
    expect(showDialog).toHaveBeenCalledTimes(++count);
    const dialog: any = showDialog.mock.results.at(-1)!.value;
    const { buttons } = dialog;
    expect(buttons.map(({ text }: any) => text)).toEqual(["[No]", "[Yes]"]);
    if (isTooLate) buttons[0].onclick();
    buttons[1].onclick();
    dialog.destroy();
  };
  answerYes();
  expect(alert.mock.calls.flat().join()).toContain("You can get a new device certificate in the app's settings.");
  const spawn = vi.fn();
  app.rootController = { getCurrent: () => ({ spawn }) };
  app.controllerFactory = { newController: (kind: string) => kind };
  answerYes(true);
  expect(spawn).not.toHaveBeenCalled();
  answerYes();
  expect(spawn).toHaveBeenCalledWith("Settings", { viewFn: "getCertificateAuthenticationFieldsView" });
  expect(alert).toHaveBeenCalledTimes(1);
});
