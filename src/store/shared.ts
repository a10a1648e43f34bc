/** A list of orders loads again when it shows again, unless the page above it says once that nothing changed. */
export const shared = { needRefreshOrderList: true }
