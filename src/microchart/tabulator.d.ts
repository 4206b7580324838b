/** The peer of the benchmark comes without types. */
declare module "tabulator-tables" {
  export class TabulatorFull {
    constructor(place: HTMLElement, options: object);
    element: HTMLElement;
    on(event: "tableBuilt", run: () => void): void;
    destroy(): void;
  }
}
