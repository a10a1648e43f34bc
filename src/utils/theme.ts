/** The value of a theme variable, for a canvas: `themeValue('--blue')`. */
export const themeValue = (name: string) => getComputedStyle(document.documentElement).getPropertyValue(name)
