/**
 * Test support: gives the page a touch screen, which the browser of the tests has not. A test imports it before
 * everything else, since what listens for touches is decided when `dom` loads.
 */
Object.assign(window, { ontouchstart: null });
