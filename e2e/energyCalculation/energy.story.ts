/*
 * Plays a salesperson's way through the energy calculations: a condition is recorded, then come
 * the prediction, the total cost, the charging stops with their report, and the payback period.
 * The tests work through the phone's pages and ask the backend for what was stored, or prepare
 * there what a page should start from. A calculation started on a page is awaited until its
 * forecast request is answered, and only then is the clock moved on by five seconds to finish it.
 * The later calculations take over results of the earlier ones, so the order of the steps matters.
 */
import type { Locator } from '@playwright/test'
import {
  ownConditions,
  predictionForecast,
  replenishmentQuery,
  tcoForecast,
  tcoHistory,
} from '@/api/marketing/energyCalculation'
import { cast, expect, spare, test, type Phone } from '@e2e/support'
import { sampleTracks } from '@server/marketing/energyCalculation/sampleTracks'

const root = '/marketing/crm/visit/energyCalculation'
const [longRoute, shortRoute] = ['恒远物流-澄湾港-岚川园区', '北岭砂石-北岭矿区-临港搅拌站']

/**
 * Two characters are enough to bring up the options, and the click then goes by the whole name. A
 * part of the option's name will do as well: for '泰田物流' it types '泰田' and clicks the option that
 * contains '泰田物流'.
 */
async function chooseCondition(phone: Phone, name: string, prompt = '请选择工况名称') {
  await phone.field(prompt).fill(name.slice(0, 2))
  await phone.page.getByRole('option', { name }).click()
}
async function choosePair(phone: Phone, name: string, truck = 'E350') {
  await chooseCondition(phone, name)
  await phone.pick('车型', truck)
}
/**
 * Waits until the option is gone, so that the next step does not meet a list that is still open.
 */
async function pickIn(phone: Phone, row: Locator, name: string) {
  await row.click()
  const option = phone.page.getByRole('option', { name })
  await option.click()
  await expect(option).toBeHidden()
}
/**
 * Takes the last row with the label, because each added road section brings another '去程路况' row
 * below the one for the whole way.
 */
const pick = (phone: Phone, label: string, name: string) => pickIn(phone, phone.row(label).last(), name)

test('a condition is recorded with its tracks, its roads and its map', async ({ phone, page, backend }) => {
  spare(['lost', 'once'], 'a tap alone chooses no file again')
  // The salesperson has other conditions too, so they are narrowed down to the customer, which is
  // the part of the typed name before its first hyphen.
  const recorded = async () =>
    (await backend.as(cast.salesperson)(ownConditions))!.filter(one => one.customer === '顺达')
  await phone.signIn(cast.salesperson)
  await phone.openTile('能耗测算')
  await phone.tap('工况录入')
  const load = phone.row('去程货重')
  // Nothing is filled in yet, so this save has to end with an alert at the load.
  await phone.tap('保存')
  await phone.tap('确定')
  await expect(load.getByRole('alert')).toBeVisible()
  await expect(load.locator('.whole-text'), 'the hint gives way to what is wrong').toBeHidden()
  await phone.fill({ '客户-出发地-目的地-备注': '顺达-城西-港口', 请选择国家: 'chi' })
  await page.getByRole('option', { name: 'China' }).click()
  await phone.addPhoto(phone.row('公司标志'))
  await expect(phone.row('公司标志').locator('img')).toBeVisible()
  // `as const` keeps the two names as literal types, with which `sampleTracks` can be indexed. The
  // index puts the first track into the row for the way out and the second into the row for the
  // way back, and the toast is awaited before the next upload starts.
  for (const [index, name] of (['短途去程.gpx', '短途返程.gpx'] as const).entries()) {
    await phone.addPhoto(phone.row('路线文件').nth(index), {
      name,
      mimeType: 'application/gpx+xml',
      buffer: Buffer.from(sampleTracks[name]),
    })
    await phone.expectToast('路线文件上传成功')
  }
  await expect(phone.button('查看地图').locator('img')).toBeVisible({ timeout: 30_000 })
  // Only the next parse fails. The long track must then not replace the short one: further down
  // the way out still measures 30 km.
  await backend.rule({ path: 'gpx/parseByPython', status: 500, times: 1 })
  await phone.addPhoto(phone.row('路线文件').first(), {
    name: 'long.gpx',
    mimeType: 'text/xml',
    buffer: Buffer.from(sampleTracks['长途去程.gpx']),
  })
  await phone.expectToast('路线文件上传失败')
  await phone.fill({ 请输入去程货重: 30, 请输入去程气温: -5.5, 请输入返程货重: 5, 请输入返程气温: 3 })
  await pick(phone, '返程路况', '良好铺装路')
  await pick(phone, '去程路况', '混合路况')

  const type = async (field: string, km: number) => phone.field(field).last().fill(String(km))
  await phone.tap('添加路段')
  await type('起点', 0)
  await type('终点', 10)
  await pick(phone, '去程路况', '碎石路')
  // This section runs from 5 to 15 and overlaps the first one, 0 to 10. The complaint comes when
  // the field is left, hence the blur. Begun at 10, the section merely touches the first, which is
  // allowed.
  await phone.tap('添加路段')
  await type('起点', 5)
  await type('终点', 15)
  await phone.field('终点').last().blur()
  await phone.answer('请检查混合路况：每段须填写完整、不超出全程且互不重叠')
  await type('起点', 10)
  await pick(phone, '去程路况', '卵石路')
  await pick(phone, '其余路段', '一般铺装路')
  await phone.tap('保存')
  await phone.expectToast('保存成功')
  await expect(phone.button('保存')).toBeDisabled()

  const [condition] = await recorded()
  expect([condition.outMileage, condition.backMileage].map(km => Math.round(km!))).toEqual([30, 30])
  // The rest of the road is stored as a last entry without a start, whose `endMileage` is the
  // length the sections leave over: about 30 - 15 = 15 km.
  expect(condition.outMixedDetails.at(-1)).toEqual({
    startMileage: null,
    endMileage: expect.closeTo(condition.outMileage! - 15),
    pavementCondition: 2,
  })
  expect((await page.request.get(condition.routePic!)).headers()['content-type']).toBe('image/png')

  await phone.tap('修改工况名称')
  // The remark is added to the name after a hyphen and loses its space, so '冬 季' ends up as '冬季'.
  await phone.fill({ 请输入备注: '冬 季' })
  await phone.tap('保存')
  await phone.expectToast('修改成功')
  await phone.fill({ 请输入去程货重: 35 })
  // Passing through the name field without typing must not change the name, which the last check
  // finds as it was.
  await phone.field('客户-出发地-目的地-备注').focus()
  await phone.field('客户-出发地-目的地-备注').blur()
  await phone.tap('保存')
  await phone.answer('确定保存对该工况的修改吗？')
  await phone.expectToast('修改成功')
  // The array has to match in length too, so this also proves that both edits changed the one
  // condition and added no second.
  expect(await recorded()).toMatchObject([{ name: '顺达-城西-港口-冬季', outTotalWeight: 35 }])
})

test('a prediction goes on without its page, and reads in English too', async ({ phone, page, clock }) => {
  spare('lost', 'it leaves the page before the answer')
  await phone.signIn(cast.salesperson, `${root}/index`)
  await phone.tap('能耗预测')
  await choosePair(phone, shortRoute)
  // Typing over the field leaves a name that no longer belongs to the chosen condition. The
  // prediction must refuse it until an option is chosen again.
  await phone.fill({ 请选择工况名称: '别的工况' })
  await phone.tap('一键预测')
  await phone.answer('工况名称与所选工况不一致，请重新选择')
  await chooseCondition(phone, shortRoute)
  // The wait has to be set up before the tap, or a quick answer would be missed. Leaving only
  // after that answer makes sure that the forecast has begun.
  const started = page.waitForResponse(/ecp\/forecast/)
  await phone.tap('一键预测')
  await started
  await phone.pressBack()
  await phone.expectPage(`${root}/index`)
  await phone.tap('能耗预测')
  await choosePair(phone, shortRoute)
  // The calculation may still be running or be done by now, so either sight will do.
  await expect(page.getByRole('progressbar', { name: '计算中' }).or(phone.text('预测结果'))).toBeVisible()
  await clock.pass(5000)
  await expect(phone.text(/^\d\.\d+ kwh\/km$/)).toHaveCount(3)
  await expect(page.getByRole('img', { name: /^里程与/ }).locator('canvas')).toHaveCount(3)

  // The reload makes the page start with the stored language. After it, not one Chinese character
  // may be left among the facts.
  await phone.store({ language: 'en' })
  await phone.reload()
  await expect(page.getByRole('img', { name: /speed|altitude|energy/i })).toHaveCount(3)
  await expect(page.locator('.fact-rows')).not.toContainText(/\p{Script=Han}/u)
})

test('the total cost needs a prediction, and a condition of one’s own', async ({
  phone,
  page,
  clock,
  backend,
}) => {
  spare('restart', 'the history waits for a condition that is chosen anew')
  await phone.signIn(cast.salesperson, `${root}/tcoPrediction`)
  await choosePair(phone, shortRoute)
  // There is no prediction for this pair yet, so the page sends the user to make one. The
  // condition comes along and only the truck is picked there. Going back must bring the result
  // into the energy field.
  await phone.tap('去预测')
  await phone.expectPage(`${root}/prediction`)
  await phone.pick('车型', 'E350')
  const started = page.waitForResponse(/ecp\/forecast/)
  await phone.tap('一键预测')
  await started
  await clock.pass(5000)
  await phone.pressBack()
  await expect(phone.field('请输入去程能耗')).toHaveValue(/^\d\.\d+$/)

  // All figures will pass but the 366 working days, one more than the limit, so the refusal can
  // only be about them.
  await phone.fill({
    请输入单车日运输趟数: 4,
    请输入年工作天数: 366,
    请输入去程油耗: 0.4,
    请输入返程油耗: 0.25,
    请输入燃油单价: 7,
    请输入油车单价: 380_000,
    请输入电费单价: 0.8,
    请输入电车单价: 520_000,
  })
  await pick(phone, '币种', 'CNY')
  await phone.tap('一键计算')
  await phone.answer('年工作天数不能超过365天')
  await phone.fill({ 请输入年工作天数: 330 })
  await phone.tap('一键计算')
  await expect(page.getByRole('img', { name: '累计成本' })).toBeVisible()
  // Opening an entry of the history must also bring its inputs back, the currency among them.
  await phone.tap('查看历史记录')
  await phone.card('Korvel E->E350').click()
  await phone.tap('参数输入')
  await expect(phone.row('币种')).toContainText('¥ - CNY')

  await chooseCondition(phone, '泰田物流')
  await phone.tap('一键计算')
  await phone.answer('只能计算自己创建的工况')
  // Asked as the province manager, the history of that user's first own condition has to be empty,
  // so the refused calculation has left no entry there.
  const colleague = backend.as(cast.provinceManager)
  expect(await colleague(tcoHistory, { conditionId: (await colleague(ownConditions))![0].id! })).toEqual([])
})

test('charging stops are planned, pictured and reported', async ({ phone, page, clock, backend }) => {
  spare('lost', 'another calculation would need its own five seconds')
  spare('once', 'makes a try fail itself')
  spare('restart', 'a report that has come once is fetched again')
  await phone.signIn(cast.salesperson, `${root}/replenishmentPlanning`)
  await choosePair(phone, longRoute)
  await expect(page.getByRole('progressbar')).toBeHidden()
  await phone.fill({ 请输入地区极端低温: -10 })
  // Two stops are added: one 30 km from the start, which the table for the way out must show, and
  // one at the starting point itself.
  await phone.tap('添加补能点')
  await pick(phone, '名称', '距起点')
  await phone.fill({ 请输入距离: 30 })
  await phone.tap('保存')
  await phone.tap('添加补能点')
  await page.locator('.row[role=button]', { hasText: '请选择名称' }).click()
  await page.getByRole('option', { name: /^起点/ }).click()
  await phone.tap('保存')
  const started = page.waitForResponse(/erpp\/forecast/)
  await phone.tap('一键计算')
  await started
  await clock.pass(5000)
  await expect(page.getByRole('table', { name: '去程补能' })).toContainText('30km', { timeout: 30_000 })
  await expect(page.getByRole('table', { name: '返程补能' })).toContainText('kWh')
  await expect(phone.button('查看地图').locator('img')).toBeVisible({ timeout: 30_000 })
  // The plan is looked up by the first of the salesperson's own conditions, which therefore has to
  // be the long route chosen above.
  const ask = backend.as(cast.salesperson)
  const [plan] = (await ask(replenishmentQuery, {
    conditionId: (await ask(ownConditions))![0].id!,
    vehicleModel: 'E350',
  }))!
  expect(plan.routePic).toMatch(/\.png$/)

  async function askForReport(language: string, format: string) {
    await phone.tap('下载方案')
    await pick(phone, '报告语言', language)
    await pick(phone, '文件格式', format)
    await phone.tap('确认')
  }
  // Both waits start before the report is asked for, and neither is awaited yet. The file is
  // created first, and the download is awaited only after the clock has moved on.
  const [created, pdf] = [
    page.waitForResponse(/createFile/),
    page.waitForEvent('download', { timeout: 30_000 }),
  ]
  await askForReport('法语', 'PDF')
  await created
  await clock.pass(5000)
  expect((await pdf).suggestedFilename()).toMatch(/^补能规划 .+ E350 fr\.pdf$/)

  // From here on each creation fails. The French slides still arrive, because the report made for
  // the PDF serves them too. A Russian report would have to be created anew, so it ends with the
  // error.
  await backend.rule({ path: 'createFile', status: 500 })
  const slides = page.waitForEvent('download')
  await askForReport('法语', 'PPT')
  expect((await slides).suggestedFilename()).toMatch(/^补能规划 .+ E350 fr\.pptx$/)
  await askForReport('俄语', 'PDF')
  await phone.answer('下载失败，请稍后再试')
})

test('the user can leave a report that takes long', async ({ phone, page, backend }) => {
  // An empty list of files means that the report is not ready, and since the rule has no limit,
  // the download goes on until the user leaves.
  await backend.rule({ path: 'getPptFtpFile', status: 200, body: { fileUrl: [] } })
  await phone.signIn(cast.salesperson, `${root}/condition/myHistoryCondition`)
  await phone.button('展开', phone.card(longRoute)).click()
  await phone.tap('补能规划')
  await phone.tap('下载方案')
  await phone.tap('确认')
  await expect(page.getByRole('progressbar', { name: '下载中' })).toBeVisible()
  await phone.button('返回').click({ position: { x: 20, y: 20 } }) // on the button's arrow
  await phone.expectPage(`${root}/condition/myHistoryCondition`)
  await expect(page.getByRole('progressbar')).toBeHidden()
})

test('the payback begins with what the other calculations know', async ({ phone, clock, backend }) => {
  // The backend calls prepare what the page should take over: the prediction supplies the energy
  // per kilometre, the total cost the price of 520,000. The clock moves on before the sign-in, so
  // that the results are there when the page opens.
  const ask = backend.as(cast.salesperson)
  const conditionId = (await ask(ownConditions))![0].id!
  const [tco] = (await ask(tcoHistory, { conditionId }))!
  await ask(predictionForecast, { conditionId, vehicleModel: 'E350' })
  // An earlier entry of the history supplies the other inputs, and just the truck and its price
  // are set anew.
  await ask(tcoForecast, { ...tco, vehicleModel: 'E350', electricVehiclePrice: 520_000 })
  await clock.pass(5000)

  await phone.signIn(cast.salesperson, `${root}/condition/myHistoryCondition`)
  await phone.button('展开', phone.card(longRoute)).click()
  await phone.tap('投资回收期测算')
  await expect(phone.field('请输入车辆单价')).toHaveValue('520,000')
  await expect(phone.field('请输入每公里能耗')).toHaveValue(/^\d\.\d+$/)
  // The 32 days a month are one too many on purpose and get corrected in the first call of
  // `yearsWith`.
  const figures = {
    车辆数量: 10,
    购车首付比例: 20,
    年化利率: 6,
    还款周期: 36,
    挂车单价: 90_000,
    挂车首付比例: 30,
    挂车年化利率: 6,
    挂车还款周期: 24,
    建桩数量: 4,
    单桩建设费用: 120_000,
    电费单价: 0.7,
    服务费单价: 0.2,
    单车月运营天数: 32,
    平均每趟运输量: 30,
    '每吨运价（含税）': 80,
    司机工资: 400,
    车辆保险: 24_000,
    管理人员数量: 2,
    管理人员平均薪酬: 8000,
    车辆维修费用: 500,
    轮胎更换费: 2000,
    风险拨备: 500,
    其他费用: 0,
  }
  for (const [label, figure] of Object.entries(figures)) await phone.fill({ [`请输入${label}`]: figure })
  await phone.tap('一键计算')
  await phone.answer('单车月运营天数应在1到31之间')

  // Changes some inputs, calculates and reads the years, then goes back to the inputs for the next
  // call. It waits until the result is hidden, as the next call could otherwise read the old
  // number.
  async function yearsWith(changes: Record<string, number>) {
    await phone.fill(changes)
    await phone.tap('一键计算')
    const years = phone.text(/^投资回收期$/).locator('..')
    const text = await years.locator('b').innerText()
    await phone.tap('参数输入')
    await expect(years).toBeHidden()
    return Number(text)
  }
  const atFirst = await yearsWith({ 请输入单车月运营天数: 26 })
  // The inputs of the first run stay, so only the price per ton differs. Raised from 80 to 110, it
  // must shorten the payback.
  expect(await yearsWith({ '请输入每吨运价（含税）': 110 })).toBeLessThan(atFirst)
})
