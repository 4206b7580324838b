/** The peer of the benchmark comes without types. */
declare module "tabulator-tables" {
  export const TabulatorFull: new (place: HTMLElement, options: object) => any;
}
