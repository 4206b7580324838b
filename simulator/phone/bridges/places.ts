/** Maps that the phone app draws, and places. */
import type { MobileApp } from "../../../src/core/bridges";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

export function places(phone: Phone) {
  return {
    useNativeMap: () => false,
    loadMap: nothing,
    hideMapView: nothing,
    showMapView: nothing,
    genMapPreview: nothing,
    scrollerUpdated: nothing,
    obscureNonMapView: nothing,
    navigateAway: nothing,
    nudgeWidget: nothing,
    getGeoLocation: (answerTo) =>
      phone.later(() => phone.call(answerTo, { coords: { latitude: 52.5186, longitude: 13.4083 } })),
    findAddress: (_latitude, _longitude, answerTo, lookupId) =>
      phone.later(() => phone.call(answerTo, { status: "ZERO_RESULTS", results: [] }, null, lookupId)),
  } satisfies Partial<MobileApp>;
}
