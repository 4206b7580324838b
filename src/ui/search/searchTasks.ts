/** The server's searches: what each one is told, and the texts that only the server can search for. */

/** What a search is told; all but the first few belong to certain tasks only. */
export interface SearchSettings {
  taskId: string;
  /** The folder, or the attribute whose elements are searched. */
  rootID: string | null;
  searchPattern: string;
  blockBegin: number;
  blockCount: number;
  matchCase: boolean;
  /** The server's quick search; 0 when it is off. */
  qse: number;
  searchStyleName: string;
  objectTypes: string;
  includeObjectDesc: boolean;
  searchXML?: string;
  dataSources?: string;
  dataSourcesXML?: string;
  hierarchical?: boolean;
  filterXML?: string;
  collectForms?: boolean;
  bIncludeFormValues?: boolean;
  displayedForms?: number | string;
  dimensionId?: string;
}

/** Task → a part of a text that means something to the server. */
export const SERVER_TOKENS: Readonly<Record<string, RegExp | undefined>> = {
  searchMetadata: /\//,
  browseElements: /^-|[,<>& "[\]/]| OR | AND /,
};

const searchObjects = (box: SearchSettings) => ({
  taskId: "searchMetadata",
  rootFolderID: box.rootID,
  searchPattern: box.searchPattern,
  blockCount: box.blockCount,
  searchXML: box.searchXML || "",
  dataSourcesXML: box.dataSources || "",
  objectType: box.objectTypes,
});

export function searchParams(box: SearchSettings): Record<string, unknown> {
  const { blockBegin, blockCount, hierarchical, qse, rootID, searchPattern } = box;
  switch (box.taskId) {
    case "searchMetadata":
      return {
        ...searchObjects(box),
        styleName: box.searchStyleName,
        nameWildcards: qse ? 16 : 1,
        quickSearch: qse,
        sortKey: qse ? -1 : 6,
        blockBegin: blockBegin || 1,
        recursive: 1,
        folderBrowserStyle: 0,
        includeAncestorInfo: "true",
        includeObjectDesc: box.includeObjectDesc,
      };
    case "browseFolder":
      return {
        ...searchObjects(box),
        blockBegin,
        recursive: hierarchical ? 0 : box.searchXML ? "" : 1,
        folderBrowserStyle: hierarchical ? 1 : 0,
        includeAncestorInfo: `${!!hierarchical}`,
      };
    case "browseElements":
      return {
        taskId: "browseElements",
        styleName: "QuibAttributeStyle",
        attributeID: rootID,
        searchPattern,
        blockBegin,
        blockCount,
        dataSourcesXML: box.dataSourcesXML || "",
        filterXML: box.filterXML || "",
        matchCase: !!box.matchCase,
        includeFormNames: !!box.collectForms,
        includeFormValues: !!box.bIncludeFormValues,
        displayedForms: box.displayedForms || 1,
        dimensionID: box.dimensionId || "",
      };
    default:
      return { searchPattern };
  }
}
