/** Where a cell stands in the page, so that its element can be found again. */
export interface Position {
  /** Among the rows of its page. */
  row: number;
  cell: number;
  page: number;
  /** On positions of titles and headers: the cell. */
  obj?: any;
}

/** The cells that show the current selection of a title: where they were written, and those marked since. */
export interface Hilites {
  pos: Position[];
  nodes: HTMLTableCellElement[];
}
