/** Nothing for no trucks. */
export const trucksText = (count?: number) => (count ? `${count}辆` : '')
