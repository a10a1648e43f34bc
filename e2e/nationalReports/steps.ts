import { expect, type Phone } from '@e2e/support'

/** Taps one of the two slices of the visit report's pie. They meet at twelve o'clock, once it is drawn. */
export async function openSlice({ page }: Phone, slice: 'first' | 'second', title: string) {
  const pie = page.getByRole('img', { name: /^拜访情况 / })
  const { width } = (await pie.boundingBox())!
  const position = { x: width / 2 + (slice === 'first' ? 6 : -6), y: 50 }
  await expect(async () => {
    if (await pie.isVisible()) await pie.click({ position })
    await expect(page.getByRole('heading', { name: title })).toBeVisible({ timeout: 1000 })
  }).toPass()
}
