/** The bundle of the interactive grid style, which also carries the app. */
import "./first/interactivegrid";
import "../app/shell";
import "../host/nativeDialogs";
import "../host/web/AjaxCall";
import "../models/ResultSetDocumentModel";
import "../models/reports/DocDataServiceXt";
import "../models/reports/GraphDataService";
import "../models/reports/GraphModel";
import "../models/reports/RptXtabModel";
import "../models/reports/XtabDataService";
import "../models/service/UICmdMgr";
import "../selectors/DocSelectorViewFactory";
// Documents and the app show every style.
import "../documents/graphs/canvasGraphs";
import "../documents/graphs/DocGridGraph";
import "../documents/maps/maps";
import "../grid/AndroidXtabStandalone";
import "../grid/edit/_IsEditableXtab";
import "../grid/edit/controls/allControls";
import "../grid/edit/document/_IsEditableTextfield";
import "../grid/zone/cleanMarkup";
import "../heatmap/VisHeatMap";
import "../imagelayout/AndroidImageLayout";
import "../imagelayout/AndroidVisMap";
import "../imagelayout/ImageCarousel";
import "../imagelayout/PhotoUploader";
import "../microchart/VisMicroChart";
import "../timeseries/documentTimeSeries";
// For plug-in visualizations, which only this bundle shows, and for hosts in which documents are edited.
import "../grid/touch/_XtabSeamlessIncrementalFetch";
import "../selectors/units/_BrushesAndHighlights";
import "../selectors/units/_IsMultiUnitControl";
import "../vis/_HasVisSelections";
import "../vis/VisUtility";
// What authors use.
import "../authoring/browser/ObjectPicker";
import "../authoring/datasets/DatasetUnitMenuUtils";
import "../authoring/formats/FormatModel";
import "../authoring/formulas/AttributeEditBox";
import "../authoring/links/AttributeLinkEditor";
import "../filtering/editors/FilterEditor";
import "../filtering/editors/ReportFilterEditor";
// Controls that nothing but a configuration names.
import "../ui/dials/Dial";
import "../ui/dropdowns/DropDownList";
import "../ui/dropdowns/WebSearchablePulldown";
import "../ui/inputs/BareCheckBox";
import "../ui/inputs/ImageCheckBox";
import "../ui/inputs/RadioButton";
import "../ui/inputs/TextBoxWithLabel";
import "../ui/lists/InputLists";
import "../ui/menus/VisMenuList";
import "../ui/steppers/EditorStepper";
import "../ui/tabs/LayoutTab";
