/** The camera, the scanner, pictures, mail and links. */
import type { MobileApp } from "../../../src/core/bridges";
import { hasFolder } from "../../tasks/copies";
import { findCopy } from "../../tasks/reports";
import type { Phone } from "../Phone";

/** Elements, as the server lists them for questions. */
const SCANNED = ["Argentina", "Brazil", "Japan"].map((n) => ({ n, tzlid: `h${n}:country` }));

const FOLDER = 2048;

/** Milliseconds until a kept picture is there, in turns: some overtake those before them. */
const TIMES = [1000, 0];

export function media(phone: Phone) {
  const { screen } = phone;
  /** The objects of which the app has asked for a picture to be kept. */
  const previews = new Set<string>();
  let asked = 0;
  /** What the home screen offers names its project by the phone's own id. */
  const serverIdOf = (project: string): string => {
    const projects = JSON.parse(phone.deviceConfiguration).cty.wsl.flatMap(({ pl }: any) => pl);
    return projects.find(({ pid }: any) => pid === project)?.realPid ?? project;
  };

  return {
    readBarcodes(requestId, title, parameters, extra, _keypadView, answerTo) {
      // The phone app looks codes up itself, and lets people take out what it has found by mistake.
      const found = JSON.parse(parameters ?? "{}").attributeID && {
        items: [...JSON.parse(extra ?? "[]"), ...SCANNED],
        review: true,
      };
      const scan = { title: title || "Scan a barcode", textValue: "4006381333931", positiveButtonText: "Scan" };
      screen.showDialog({ type: 3, negativeButtonText: "Cancel", ...scan }, (_dialog, button, code) => {
        const scanned = button === "onPositiveButtonClick";
        phone.call(answerTo, requestId, scanned ? -1 : 0, scanned ? (found ? JSON.stringify(found) : code) : "");
      });
    },
    captureSignature: (_settings, answerTo) =>
      askForPicture("Sign here", "Done", "signature.svg?as=png", (address) => phone.call(answerTo, address)),
    uploadPhotos: (_settings, answerTo) =>
      askForPicture("Take a photo", "Take", "photo.svg", (address) => {
        screen.showWaitScreen();
        phone.later(() => phone.call(answerTo, address, "A photo"));
      }),
    // The phone's copies of what the servers have.
    getImage: (address) => address.replace(/^https:.*(?=\/pictures\/)/, location.origin),
    sendEmail: () => screen.tellOfApp("a mail"),
    takeScreenShot(area) {
      const { pid, tzlId } = JSON.parse(area);
      previews.add(`${pid} ${tzlId}`);
    },
    takeScreenShotAndSend: () => screen.tellOfApp("a mail with a picture of the page"),
    startAnnotate(_area, _title, script) {
      screen.hideProgress();
      screen.tellOfApp("a picture of the page to write on");
      phone.later(() => phone.call(script.replace(/^javascript:|\(\)$/g, "")));
    },
    getScreenShot(viewId, projectId, objectId) {
      const address = `zorvquib.all[${JSON.stringify(viewId)}]?.onPreviewReady?.`;
      const picture = `${location.origin}/pictures/preview.svg?${objectId}`;
      const time = TIMES[asked++ % TIMES.length];
      if (previews.has(`${projectId} ${objectId}`)) phone.later(() => phone.call(address, picture), time);
    },
    isCached: (projectId, objectId, subtype) =>
      subtype === FOLDER ? hasFolder(objectId, serverIdOf(projectId)) : !!findCopy(objectId, serverIdOf(projectId)),
    getCachedTime: (objectId, _subtype, projectId) => findCopy(objectId, serverIdOf(projectId))?.origin?.time ?? 0,
    openLink(address) {
      screen.toast(`Opens ${address}`, 3000);
      return undefined;
    },
  } satisfies Partial<MobileApp>;

  function askForPicture(title: string, button: string, file: string, take: (address: string) => void): void {
    const dialog = { type: 4, title, negativeButtonText: "Cancel", positiveButtonText: button };
    screen.showDialog(dialog, (_dialog, pressed) => {
      if (pressed === "onPositiveButtonClick") take(`${location.origin}/pictures/${file}`);
    });
  }
}
