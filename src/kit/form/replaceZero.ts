/**
 * A 0 that the page has set gives way to the first digit. A tap in the row puts the cursor before it, and 200 would
 * become 2000. Answers with what stands in the field then.
 */
export function replaceZero(input: HTMLInputElement) {
  const { value, selectionEnd } = input
  const isBeforeZero = selectionEnd === value.length - 1
  return (input.value = value.replace(isBeforeZero ? /0$/ : /^0(?=\d)/, ''))
}
