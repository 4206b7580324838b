/** Has the server check the formula of one form of a derived attribute. */
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { failureText, type ServerError } from "../../host/request";
import { MetricDataService } from "./MetricDataService";
import { mapErrorCode, type Validation } from "./MetricEditBox";
import { getTokenStreamXML, preprocessTokenStream, type TokenList } from "./tokenStream";

const ATTRIBUTE = 12;

/** Of the two, one is called. A request that was cancelled fails without a message. */
export interface SyntaxCallbacks {
  done(answer: Validation): void;
  failed?(message?: string): void;
}

export function checkSyntax(
  attributeId: string | undefined,
  tokens: TokenList,
  isIDForm: boolean,
  { done, failed }: SyntaxCallbacks,
): void {
  const tokenStreamXML = getTokenStreamXML(tokens);
  const formula = {
    metricId: attributeId || "",
    tokenStreamXML,
    metricXML: "",
    objectType: ATTRIBUTE,
    isIDForm,
    msgID: page.zorvApp?.getMsgID?.(),
  };
  MetricDataService.validateMetric(formula, {
    needsAnswer: true,
    success(answer?: { tks?: Validation }) {
      const tks = answer?.tks;
      if (!tks) {
        failed?.("");
        return;
      }
      preprocessTokenStream(tks);
      // An answer may tell only what is wrong. The formula stays then.
      if (!tks.items?.length) tks.items = [...(tokens.items ?? [])];
      done(Object.assign(tks, { vs: mapErrorCode(tks.rjec), tokenXML: tokenStreamXML }));
    },
    failure(error: ServerError) {
      const message = failureText(error);
      zorvquib.alert(message);
      // The application would show it once more.
      error.handledError = true;
      failed?.(message);
    },
    canceled: () => failed?.(),
  });
}
