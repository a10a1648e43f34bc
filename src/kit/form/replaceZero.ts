/**
 * Lets the first typed digit replace a 0 that the page has set, also where the cursor stands before it: 20, not 200. Returns
 * the text in the field.
 */
export function replaceZero(input: HTMLInputElement) {
  const { value, selectionEnd } = input
  const isBeforeZero = selectionEnd === value.length - 1
  return (input.value = value.replace(isBeforeZero ? /0$/ : /^0(?=\d)/, ''))
}
