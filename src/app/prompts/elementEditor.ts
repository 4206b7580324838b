/** Chooses the elements that answer a prompt: from a list with a search, by the place of the device, or by scanning. */
import { desc } from "../../core/locale/descriptors";
import { zorvquib } from "../../core/root";
import { NO_PLACE } from "../../filtering/prompts/GeoLocation";
import type { WebElementsPrompt } from "../../filtering/prompts/WebElementsPrompt";
import type { WebElements } from "../../filtering/server/WebElements";
import { BarcodeReader } from "../../host/BarcodeReader";
import { page } from "../../host/page";
import type { BrowsedElement } from "../../models/service/ElementDataService";
import { answer, canClear, openDialog } from "./answering";
import { ElementsPicker } from "./ElementsPicker";
import { ElementsSearchBar } from "./ElementsSearchBar";
import type { PromptsList } from "./PromptsList";
import { isBarcode, isLocation } from "./promptKinds";
import { answerScanned, reviewScannedValues } from "./scannedValues";

/** What an editor works on. */
export interface Editing {
  list: PromptsList;
  prompt: WebElementsPrompt;
  index: number;
  available: WebElements;
  isMulti: boolean;
}

export function openElementEditor(list: PromptsList, prompt: WebElementsPrompt, index: number): void {
  const { max, prs } = prompt;
  const isMulti = (max === "" || Number.parseInt(String(max), 10) > 1) && prs?.["DisplayStyle"] !== "Option button";
  const available = prompt.getAvailable();
  available.concat = true;
  const editing = { list, prompt, index, available, isMulti };
  const isIconTap = list.isIconTap();
  const open = () => {
    if (list.destroyed) return;
    if (isIconTap && isBarcode(prompt)) scanElements(editing);
    else showPicker(editing, isIconTap && isLocation(prompt));
  };
  if (available.browseConfig) available.getItems(1, { success: open });
  else open();
}

function showPicker({ list, prompt, index, available, isMulti }: Editing, usesPlace: boolean): void {
  const searchRequired = (prompt.prs?.["SearchRequired"] ?? "0") !== "0";
  const picker = new ElementsPicker({ isElastic: true, itemIdField: "v", multiSelect: isMulti });
  picker.set("browseElements", available);
  picker.addSelectedItems(prompt.answer.items);
  const take = () => answer(list, prompt, index, picker.getSelectedItems());
  if (!isMulti) {
    picker.onpick = () => {
      if (take()) page.zorvApp.closeDialog();
    };
  }
  const bar = new ElementsSearchBar({
    slot: "titleNode",
    target: picker,
    browseElements: available,
    searchForms: isBarcode(prompt) ? prompt.prs?.["LookupForm"] : undefined,
    searchRequired,
    canSearch: prompt.canSearch(),
    title: prompt.title,
  });
  const open = () => {
    const config = {
      title: desc(6149, "Select Elements"),
      cssClass: "edtElementPicker",
      goBack: () => bar.goBack(),
      children: [bar, picker],
    };
    const onClear = canClear(prompt) && (() => answer(list, prompt, index, []));
    openDialog(list, index, config, isMulti ? { onOK: take } : { onClear });
  };
  if (!usesPlace) {
    open();
    return;
  }
  prompt.getGeoTargetValue({
    success(name) {
      bar.canSearch = true;
      bar.initSearchValue = name;
      if (name && prompt.searchTarget) {
        bar.initSearchValue = `in "${name}"`;
        bar.searchTarget = prompt.searchTarget;
        bar.search.box.searchValue = name;
      }
      open();
    },
    failure: (error) => void zorvquib.alert(typeof error === "string" ? error : NO_PLACE),
  });
}

/** What the phone app has scanned. */
interface Scan {
  items?: BrowsedElement[];
  /** The user looks through the elements before they are taken. */
  review?: boolean;
  displayKeypadView?: unknown;
}

/** `scanned` and `keypadView` go on with an earlier scan. */
function scanElements(editing: Editing, scanned?: BrowsedElement[], keypadView?: unknown): void {
  const { prompt, available, isMulti } = editing;
  const parameters = {
    attributeID: available.source?.did,
    searchForms: prompt.prs?.["LookupForm"],
    multiSelect: isMulti,
  };
  const success = (text: string) => {
    const { items = [], review, displayKeypadView }: Scan = JSON.parse(text);
    const elements = available.convertElems(items);
    if (review) reviewScannedValues(editing, items, (left) => scanElements(editing, left, displayKeypadView));
    else answerScanned(editing, elements);
  };
  BarcodeReader.readBarcodes(parameters, { success }, "", scanned, keypadView);
}
