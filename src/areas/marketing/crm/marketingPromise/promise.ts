/** "3辆", or '' for none. */
export const trucksText = (count?: number) => (count ? `${count}辆` : '')
