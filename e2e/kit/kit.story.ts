import type { Page } from '@playwright/test'
import { cast, expect, spare, test } from '@e2e/support'

/** What a shared component reports when it is tapped, in the state that the address names. */
const cases: {
  sample: string
  what: string
  taps: (page: Page) => Promise<void>
  events: (string | RegExp)[]
}[] = [
  {
    what: "a chip's delete mark doesn't choose it",
    sample: 'LabelChip/deletable',
    taps: page => page.getByRole('button', { name: '删除价格敏感' }).click(),
    events: ['delLabel {"labelId":7,"labelName":"价格敏感"}'],
  },
  {
    what: 'a framed dialog stays open when confirmed',
    sample: 'FrameDialog/open',
    async taps(page) {
      spare('double', 'counts the taps')
      await page.getByRole('button', { name: '确定' }).click()
      await page.getByRole('button', { name: '取消' }).click()
    },
    events: ['confirm', 'cancel', 'update:show false'],
  },
  {
    what: 'the rows of another page of a table begin unticked',
    sample: 'SelectTable/two pages',
    async taps(page) {
      spare('double', 'two taps turn two pages')
      await page.getByRole('checkbox', { name: 'KV-1041' }).click()
      await page.getByRole('button', { name: '后一页' }).click()
    },
    events: ['update:selected [1]', 'update:selected []', 'update:pageNum 2'],
  },
  {
    what: 'a chart tells what was tapped',
    sample: 'BaseChart/pie',
    async taps(page) {
      const chart = page.locator('canvas')
      await chart.click({ position: { x: 187, y: 70 } })
      await chart.click({ position: { x: 187, y: 130 } }) // the pie's hole, which reports nothing
      await chart.click({ position: { x: 125, y: 245 } })
    },
    events: [/^tap "/, 'legend {"A类":false,"V类":true,"P类":true}'],
  },
  {
    what: 'one of several is chosen with one tap, and a second one does no more',
    sample: 'DictRow/empty',
    async taps(page) {
      await page.getByRole('button', { name: '客户类型' }).click()
      await page.getByRole('dialog').getByText('B类').dblclick()
    },
    events: ['update:modelValue "2"', 'update:text "B类"', 'choose {"dicCode":"2","dicValue":"B类"}'],
  },
  {
    what: 'a district lies in the city that a wheel still turns to',
    sample: 'pick-regions/empty',
    async taps(page) {
      await page.getByText('选择地区').first().click()
      const sheet = page.getByRole('dialog')
      await expect(sheet).not.toHaveClass(/-enter-/) // or a tap while it slides up hits the row below
      await sheet.getByText('天津市').tap()
      await sheet.getByRole('button', { name: '确定' }).tap()
    },
    events: [/^getRegion \[\{"code":"12",.*"code":"120101"/],
  },
  {
    what: 'a double tap confirms a sheet once',
    sample: 'OptionSheet/single',
    taps: page => page.getByRole('button', { name: '确认' }).dblclick(),
    events: ['update:show true', /^confirm \[{"id":2/, 'update:show false'],
  },
  {
    what: 'the mark in a text clears it',
    sample: 'RecordInput/mobile number',
    async taps(page) {
      await page.getByLabel('联系电话').tap()
      await page.getByRole('button', { name: '清除' }).tap()
      await page.keyboard.type('1')
    },
    events: ['update:modelValue ""', 'clear', 'update:modelValue "1"'],
  },
]

for (const { what, sample, taps, events } of cases) {
  test(what, async ({ page }) => {
    const [component, state] = sample.split('/')
    await page.emulateMedia({ reducedMotion: 'no-preference' }) // some cases are about what still moves
    await page.goto(`/#/gallery/index?component=${component}&state=${encodeURIComponent(state)}`)
    await taps(page)
    await expect(page.getByRole('list', { name: 'events' }).getByRole('listitem')).toHaveText(events)
  })
}

test('the pager of a table comes together with its rows, and is not pushed away by them', async ({
  page,
}) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await page.goto('/#/gallery/index?component=DataTable&state=rows on their way')
  await expect(page.locator('.pager')).toHaveCSS('animation-name', 'below-loading')
})

test('formatted text changes nothing outside its box', async ({ page }) => {
  await page.goto('/#/gallery/index?component=RichText&state=pasted with its style sheet')
  const box = page.locator('.rich-text')
  await expect(box.getByText('保养须知')).toBeVisible()
  await expect(box.locator('.page-top')).toHaveCount(0)
  const [frame, end] = [await box.boundingBox(), await box.getByText('结尾').boundingBox()]
  expect(end).toEqual(frame)
})

test('a list of thousands opens at what is chosen, and moves nothing else', async ({ page }) => {
  await page.goto(`/#/gallery/index?component=OptionSheet&state=${encodeURIComponent('5,000 entries')}`)
  await expect(page.getByRole('option', { name: '配件 3000' })).toBeInViewport({ ratio: 1 })
  expect(await page.evaluate(() => scrollY)).toBe(0)
})

test('a sum of nine digits stays on one line of a narrow phone', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 640 })
  await page.goto('/#/gallery/index?component=FigureGrid&state=sums of nine digits')
  const figures = page.locator('dd')
  await expect(figures).toHaveCount(3)
  const lines = await figures.evaluateAll(all =>
    all.map(one => Math.floor(one.clientHeight / parseFloat(getComputedStyle(one).fontSize))),
  )
  expect(lines).toEqual([1, 1, 1])
})

test('a long title can be read to its end', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 })
  await page.goto('/#/gallery/index?component=pavik-nav&state=long title')
  const title = page.getByRole('heading', { name: '岚川市恒远物流有限公司' })
  const hidden = await title.evaluate(text =>
    Math.max(text.scrollWidth - text.clientWidth, text.scrollHeight - text.clientHeight),
  )
  expect(hidden).toBeLessThan(4) // lines stand closer than the font asks for, which hides no letter
})

test("a tap near a row's edge begins to type in it", async ({ phone }) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/visit/energyCalculation/condition')
  for (const name of ['去程货重', '国家']) {
    await phone.row(name).click({ position: { x: 240, y: 8 } })
    await expect(phone.field(name)).toBeFocused()
  }
})

test('a long text that is tapped leaves the rows below it where they are', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 640 })
  await page.goto('/#/gallery/index?component=RecordInput&state=long text')
  const height = async () => (await page.locator('.row').boundingBox())!.height
  const before = await height()
  await page.getByLabel('详细地址').tap()
  await expect(page.getByRole('button', { name: '清除' })).toBeVisible()
  expect(await height()).toBe(before)
})

test('the years of a date can be told apart in the large letters of a phone', async ({ phone, page }) => {
  await page.setViewportSize({ width: 360, height: 640 })
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/accidentCarManage/add')
  await page.addStyleTag({ content: ':root:root { --van-picker-option-font-size: 21px }' })
  await phone.row('事故发生时间').click()
  const year = page.getByText(/^\d{4}年$/).first()
  expect(await year.evaluate(text => text.scrollWidth <= text.clientWidth)).toBe(true)
})
