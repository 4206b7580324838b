/** Answers a call of which the list of calls is all there is to see. */
export const nothing = () => {};
