/** Codes of the server's data and of what is done with a visualization. */
import { publish } from "../core/root";

/** What a title, an element or an object of the server is: their `otp` or `t`. */
export const EnumTZLObjectType = publish("zorvquib.chart.model.enums.EnumTZLObjectType", {
  TzlTypeUnknown: -1,
  TzlTypeReserved: 0,
  TzlTypeFilter: 1,
  TzlTypeTemplate: 2,
  TzlTypeReportDefinition: 3,
  TzlTypeMetric: 4,
  TzlTypeGeneric: 5,
  TzlTypeStyle: 6,
  TzlTypeAggMetric: 7,
  TzlTypeFolder: 8,
  TzlTypeDevice: 9,
  TzlTypePrompt: 10,
  TzlTypeFunction: 11,
  TzlTypeAttribute: 12,
  TzlTypeFact: 13,
  TzlTypeDimension: 14,
  TzlTypeTable: 15,
  TzlTypeDatamartReport: 16,
  TzlTypeFactGroup: 17,
  TzlTypeShortcut: 18,
  TzlTypeResolution: 19,
  TzlTypeMonitor: 20,
  TzlTypeAttributeForm: 21,
  TzlTypeSchema: 22,
  TzlTypeFormat: 23,
  TzlTypeCatalog: 24,
  TzlTypeCatalogDefn: 25,
  TzlTypeColumn: 26,
  TzlTypePropertyGroup: 27,
  TzlTypePropertySet: 28,
  TzlTypeDBRole: 29,
  TzlTypeDBLogin: 30,
  TzlTypeDBConnection: 31,
  TzlTypeProject: 32,
  TzlTypeServerDef: 33,
  TzlTypeUser: 34,
  TzlTypeTransmitter: 35,
  TzlTypeConfiguration: 36,
  TzlTypeRequest: 37,
  TzlTypeScript: 38,
  TzlTypeSearch: 39,
  TzlTypeSearchFolder: 40,
  TzlTypeDatamart: 41,
  TzlTypeFunctionPackageDefinition: 42,
  TzlTypeRole: 43,
  TzlTypeSecurityRole: 44,
  TzlTypeLocale: 45,
  TzlTypeFormatBAD: 46,
  TzlTypeConsolidation: 47,
  TzlTypeConsolidationElement: 48,
  TzlTypeScheduleEvent: 49,
  TzlTypeScheduleObject: 50,
  TzlTypeScheduleTrigger: 51,
  TzlTypeLink: 52,
  TzlTypeDbTable: 53,
  TzlTypeTableSource: 54,
  TzlTypeDocumentDefinition: 55,
  TzlTypeDrillMap: 56,
  TzlTypeDBMS: 57,
  TzlTypeMDSecurityFilter: 58,
  TzlTypePromptAnswer: 59,
  TzlTypePromptAnswers: 60,
  TzlTypeGraphStyle: 61,
  TzlTypeChangeJournalSearch: 62,
  TzlTypeReservedLastOne: 63,
  TzlTypeNCSObjects: 255,
} as const);

/** What the values of an attribute form are: its `bftp`. */
export const EnumTZLBaseFormType = publish("zorvquib.chart.model.enums.EnumTZLBaseFormType", {
  TzlBaseFormReserved: 0,
  TzlBaseFormDateTime: 1,
  TzlBaseFormNumber: 2,
  TzlBaseFormText: 3,
  TzlBaseFormPicture: 4,
  TzlBaseFormUrl: 5,
  TzlBaseFormEmail: 6,
  TzlBaseFormHTMLTag: 7,
  TzlBaseFormDate: 8,
  TzlBaseFormTime: 9,
  TzlBaseFormSymbol: 10,
  TzlBaseFormBigDecimal: 11,
} as const);

/** The kinds of filter that a visualization can carry. */
export const EnumVisFilterType = publish("zorvquib.qx.enums.EnumVisFilterType", {
  KEEP_ONLY: 0,
  ADV_QUALIFICATION: 1,
  LINKING: 2,
  DRILLING: 3,
} as const);

/** What an entry of a visualization's filter menu clears. */
export const EnumFilterClearActionType = publish("zorvquib.qx.enums.EnumFilterClearActionType", {
  CLEAR_ALL: 0,
  CLEAR_KEEP_ONLY: 1,
  CLEAR_ADV_QUALIFICATION: 2,
  CLEAR_LINKING: 3,
  CLEAR_KEEP_ONLY_AND_LINKING: 4,
  CLEAR_DRILLING: 5,
} as const);

/** Where a dragged object comes from. */
publish("zorvquib.qx.models.EnumDragSources", {
  DATASETS: 1,
  VIZ_EDITOR: 2,
  FILTERS: 3,
  ALL_OBJECT_LIST: 4,
  VIZ: 5,
  TOC_CHAPTER: 6,
  TOC_PAGES_LIST: 7,
  VIZ_LAYER: 8,
} as const);

/** Bits of a font style. */
export const EnumFontStyle = publish("zorvquib.chart.enums.EnumFontStyle", {
  FS_NORMAL: 0,
  FS_BOLD: 1,
  FS_ITALIC: 2,
  FS_BOTH: 3,
  FS_UNDERLINE: 4,
  FS_STRIKETHROUGH: 8,
} as const);

/** What the application object is asked whether it supports. */
export const EnumFeatures = publish("zorvquib.qx.enums.EnumFeatures", {
  SUPPORT_RESPONSIVE: "support-responsive",
  SUPPORT_GHOST_IMG: "support-ghost-img",
  SUPPORT_NLP: "support_nlp",
} as const);
