/** The server's codes under their full names, for code that looks them up. Our own code reads `exprCodes.ts` where it can. */
import { BFTP, DTP, FN, TP } from "../../core/locale/exprCodes";
import { publish } from "../../core/root";

/** Names in the order of their codes; a number tells the code of the name after it. */
function codes(prefix: string, names: string): Readonly<Record<string, number>> {
  const table: Record<string, number> = {};
  let next = 0;
  for (const name of names.split(" ")) {
    if (/^-?\d+$/.test(name)) next = Number(name);
    else table[prefix + name] = next++;
  }
  return table;
}

/** Kinds of expression nodes. */
export const EnumNodeType = publish("zorvquib.zorv.EnumNodeType", {
  NodeReserved: 0,
  NodeFormShortcut: 1,
  NodeElementsObject: 2,
  NodeConstant: 3,
  NodeOperator: 4,
  NodeShortcut: 5,
  NodeTime: 6,
  NodeRelationship: 7,
  NodeResidue: 8,
  NodeMe: 9,
  NodeBigDecimal: 10,
  NodeGroup: 14,
  NodeRef: 15,
} as const);

export const EnumNodeDimty = publish(
  "zorvquib.zorv.EnumNodeDimty",
  codes("NodeDimty", "Reserved None Continuation ExclusiveContinuation OutputLevel BreakBy Embedded Unspecified"),
);

export const EnumExpressionType = publish("zorvquib.zorv.EnumExpressionType", {
  ...codes(
    "Expression",
    "Reserved Generic 19 AggMetric Banding 22 MDXSAPVariable SQLQueryQual CanceledPrompt ElementList ElementSingle",
  ),
  ...codes(
    "Filter",
    "2 SingleBaseFormQual MultiBaseFormQual JointFormQual ListQual ListFormQual JointListQual JointListFormQual " +
      "SingleBaseFormExpression SingleMetricQual MultiMetricQual MetricExpression EmbedQual BranchQual RelationshipQual " +
      "AllAttributeQual AttributeIDQual AttributeDESCQual 21 ReportQual",
  ),
});

publish("zorvquib.zorv.EnumWebFunctionType", codes("WebFunctionType", "Reserved Generic RankQual PercentQual"));

export const EnumFunction = publish(
  "zorvquib.zorv.EnumFunction",
  codes(
    "Function",
    "-1 Custom Reserved Plus Minus Times Divide UnaryMinus Equals NotEqual Greater Less GreaterEqual LessEqual Sum Count " +
      "Avg Min Max Between Like And Or Not In Rank Abs RunningSum RunningAvg MovingAvg MovingSum Product Median Mode Stdev " +
      "Var Geomean EqualEnhanced NotEqualEnhanced GreaterEqualEnhanced LessEqualEnhanced BetweenEnhanced Banding BandingC " +
      "BandingP NotLike NotBetween Intersect IntersectIn NullToZero ZeroToNull ApplySimple ApplyAggregation ApplyLogic " +
      "ApplyComparison ApplyRelative IsNull IsNotNull Ucase NotIn NTile Percentile MovingMax MovingMin MovingDifference " +
      "MovingStdev ExpWghMovingAvg MovingCount RunningMax RunningMin RunningStdev RunningCount ExpWghRunningAvg " +
      "NotBetweenEnhanced Concat FirstInRange LastInRange ValueSegment Contains BeginsWith EndsWith NotContains " +
      "NotBeginsWith NotEndsWith Case CaseV StdevP RunningStdevP MovingStdevP NTileS NTileVS VarP CurrentDate DayOfMonth " +
      "DayOfWeek DayOfYear Week Month Quarter Year CurrentDateTime CurrentTime Hour Minute Second MilliSecond ConcatNoBlank " +
      "Length Lower LTrim Position RTrim SubStr InitCap Trim RightStr LeftStr Greatest Least First Last 134 Add Average " +
      "Multiply BandingM OLAPSum OLAPAvg OLAPCount OLAPMax OLAPMin Lag Lead 166 PercentRank 1000 Tuple",
  ),
);

export const EnumTZLXMLObjectTypes = publish(
  "zorvquib.zorv.EnumTZLXMLObjectTypes",
  codes(
    "",
    "-2 Generic Unknown Reserved Filter Template ReportDefinition Metric 6 Style AggMetric Folder SubscriptionDevice Prompt " +
      "Function Attribute Fact Dimension Table DatamartReport FactGroup Shortcut Resolution Monitor AttributeForm Schema " +
      "Format Catalog CatalogDefn Column 28 PropertySet DBRole DBLogin DBConnection Project ServerDef User 36 Configuration " +
      "Request Script Search SearchFolder Datamart FunctionPackageDefinition Role SecurityRole Locale 47 Consolidation " +
      "ConsolidationElement ScheduleEvent ScheduleObject ScheduleTrigger Link DbTable TableSource DocumentDefinition " +
      "DrillMap DBMS MDSecurityFilter PromptAnswer PromptAnswers 65 ObjectTag ReservedLastOne",
  ),
);

/** The object types of the filter editors. */
export const EnumObjectTypes = publish("zorvquib.warehouse.EnumObjectTypes", {
  FILTER: TP.FILTER,
  METRIC: TP.METRIC,
  ATTRIBUTE: TP.ATTR,
  FACT: TP.FACT,
  DIMENSION: TP.DIM,
  TABLE: 15,
  FORM: TP.FORM,
  COLUMN: 26,
  DBROLE: 29,
  PROJECT: 32,
  TRANSFORMATION: 43,
  DBTABLE: 53,
  LAYER: 70,
  RELATIONSHIP: 99,
  TABLE_LOGICAL_VIEW: 151,
  TABLE_PARTITION: 152,
  COMPOUND_FORM: 1001,
  RELATIONSHIP_ATTRIBUTE: 1002,
} as const);

export const EnumDataType = publish(
  "zorvquib.zorv.EnumDataType",
  codes(
    "DataType",
    "-1 Unknown Reserved Integer Unsigned Numeric Decimal Real Double Float Char VarChar LongVarChar Binary VarBin " +
      "LongVarBin Date Time TimeStamp 21 Short Long MBChar Bool Pattern 30 BigDecimal CellFormatData 34 Int64",
  ),
);

/** Base form type → the data types whose values look like that. */
const DATA_TYPES: readonly [number, readonly number[]][] = [
  [BFTP.NUMBER, [0, 1, 2, 3, 4, 5, 6, 7, 11, 12, 13, 21, 22, 31, 34]],
  [BFTP.TEXT, [DTP.CHAR, DTP.VARCHAR, DTP.LONGVARCHAR, 17, 18, DTP.MBCHAR, 33]],
  [BFTP.DATE, [DTP.DATE]],
  [BFTP.TIME, [DTP.TIME]],
  [BFTP.DATETIME, [DTP.TIMESTAMP]],
  [BFTP.BIGDECIMAL, [DTP.BIGDECIMAL]],
];

export const convertDataType2BaseFormType = (type: number): number =>
  DATA_TYPES.find(([, types]) => types.includes(type))?.[0] ?? BFTP.RESERVED;

export const EnumTZLXMLBaseFormType = publish(
  "zorvquib.zorv.EnumTZLXMLBaseFormType",
  Object.assign(
    codes(
      "TzlXmlBaseForm",
      "-1 Hidden Reserved DateTime Number Text Picture Url Email HTMLTag Date Time Symbol BigDecimal PhoneNumber",
    ),
    { convertDataType2BaseFormType },
  ),
);

/** The functions that join conditions. */
export const isJoining = (func: number | string): boolean => Number(func) === FN.AND || Number(func) === FN.OR;
