/** The elements of a micro chart. */
const band = (name: string, text: string) =>
  `<div data-slot="legend${name}" class="quib-band"><div data-slot="legend${name}Band" class="microchart-legend-band"></div
><div data-slot="legend${name}Font" class="quib-band-name">${text}</div></div>`;

export const markupString = `<div id="{@id}-microchart" class="zorvquib-Chart quib-microchart {@cssClass}"
style="position:absolute;left:{@left}px;top:{@top}px;z-index:{@zIndex};width:{@width}px;height:{@height}px"
><div data-slot="leftBox" id="{@id}-microchart-left" class="quib-microchart-left" style="width:{@leftWidth}px"><div data-slot="leftChart"></div></div
><div data-slot="itemsContainerNode" id="{@id}-microchart-smoothscroll-container" class="zorvquib-Chart quib-microchart-viewport {@cssClass}" style="left:{@leftWidth}px;width:{@rightWidth}px"
><div data-slot="rightBox" id="{@id}-microchart-right" class="quib-microchart-right"><div data-slot="rightChart"></div></div
><div data-slot="dropShadowDiv" id="{@id}-drop-shadow-ss" class="quib-drop-shadow" style="width:{@sizes.dropShadow}px"></div></div
><div data-slot="legend" class="microchart-lengend-text"><div data-slot="legendBox" class="quib-bands">${band("Low", "Low")}${band("Mid", "Mid")}${band("High", "High")}</div></div
><span data-slot="textSpan" class="quib-measuring-span"></span
><div data-slot="loadingMsg" id="{@id}-loading-msg" class="zorvquib-loading-msg"></div
><canvas data-slot="touchedPoint" class="quib-touched-point"></canvas
><div data-slot="tooltip" id="{@id}-tooltip"></div
><div data-slot="textTooltip" id="{@id}-text-tooltip" class="zorvquib-Chart-tooltip timeseries-legend-tooltip"></div
><div data-slot="errorMsg" id="{@id}-errMsg" class="zorvquib-message"></div
><div data-slot="indicatorBox" id="{@id}-indicatorEl-container" class="quib-indicator"><div data-slot="indicatorEl"></div></div
><canvas data-slot="sortArrowCanvas" id="{@id}-sort-arrow" class="quib-sort-arrow" width="8" height="15"></canvas></div>`;
