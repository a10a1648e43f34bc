/** A tax number, an identity number, a VIN or a plate in the form in which it is looked up. */
export const asCode = (typed: unknown) =>
  String(typed)
    .normalize('NFKC')
    .replace(/[\s\p{Cf}·•・]/gu, '')
    .toUpperCase()

/** VINs have no O, Q or I, so these are misread digits. */
export const asVin = (typed: unknown) => asCode(typed).replace(/[OQ]/g, '0').replaceAll('I', '1')
