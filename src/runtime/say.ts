/** For the few texts of what lies below the app's own (`locale/`): `say('拍照', 'Take photo')`. */
export const say = (chinese: string, english: string) =>
  document.documentElement.lang === 'en' ? english : chinese
