/** Where the phone is, in words. */
export const addressHere = async () => ''
