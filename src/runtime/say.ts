/** A text in both languages, for code that can't import `locale/`: `say('拍照', 'Take photo')`. */
export const say = (chinese: string, english: string) =>
  document.documentElement.lang === 'en' ? english : chinese
