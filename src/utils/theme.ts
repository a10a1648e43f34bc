/** A variable of the theme, for a canvas, which knows no CSS: `themeValue('--blue')`. */
export const themeValue = (name: string) => getComputedStyle(document.documentElement).getPropertyValue(name)
