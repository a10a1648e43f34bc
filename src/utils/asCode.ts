/** A tax number, an identity number, a VIN or a plate as whoever looks it up knows it. */
export const asCode = (typed: unknown) =>
  String(typed)
    .normalize('NFKC')
    .replace(/[\s\p{Cf}·•・]/gu, '')
    .toUpperCase()

/** No VIN has the letters that look like 0 and 1, so whoever types one has read a digit. */
export const asVin = (typed: unknown) => asCode(typed).replace(/[OQ]/g, '0').replaceAll('I', '1')
