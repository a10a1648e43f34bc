import { delay, range } from 'es-toolkit'
import { strFromU8, unzipSync } from 'fflate'
import { expect, it, vi } from 'vitest'
import { dictionaryParent, getDictionary, getDictionaryCode, getDictList } from '@/api/dictionary'
import { logs, outLogFactory } from '@/api/operationLog'
import { cmsUpload, getAttachUrl } from '@/api/uploads'
import { backend, person, refused } from '@server/testing'
import { cast } from './cast'
import { now, setClock } from './clock'
import { collection, transaction } from './database'
import { dmsDictionaries, stationDictionaries } from './dictionaries'
import { pdf, slides, textDocument, video, wrapped } from './documents'
import { demoFile, demoPhoto } from './files'
import { operationLog } from './operationLog'
import { orderNumber } from './orderNumbers'
import { demoCodes, demoPictures } from './samples'
import { slowWork } from './slowWork'

const lin = person(cast.serviceAdvisor)
const chen = person(cast.salesperson)

it('answers with the dictionaries that subjects have added, in the form of each server', async () => {
  stationDictionaries.add({
    trial_type: { 1: '底盘', 2: '电池' },
    trial_item: [
      [12, '轮胎', { parent: ['trial_type', 1] }],
      [11, '电芯', { parent: ['trial_type', 2] }],
    ],
  })
  dmsDictionaries.add({ trial_type: { A: '甲' } })
  const battery = await lin(getDictionaryCode, { dicType: 'trial_type', dicCode: '2' })
  expect(await lin(dictionaryParent, battery as any)).toMatchObject([
    { dicValue: '电芯', parentId: battery.id },
  ])
  expect(await lin(getDictionary, { dicType: 'trial_item' })).toMatchObject([
    { dicCode: 12 },
    { dicCode: 11 },
  ])
  expect(await lin(getDictionary, { dicType: 'unknown' })).toEqual([])
  expect(await lin(getDictList, { dictCode: 'trial_type' })).toMatchObject([
    { dictValue: 'A', dictName: '甲' },
  ])
  expect(() => stationDictionaries.add({ trial_type: {} })).toThrow('declared twice')
})

it('shows the log of a record to those who may see the record', async () => {
  const seed = () => [{ busiId: 1, operatorName: '赵敏', operateContent: '创建' }]
  const log = operationLog('TRIAL', (_, { member }) => member.id === lin.member.id, seed)
  log(1, lin.member, '提交', { remark: '加急' })
  log(2, lin.member, '作废')
  const query = { busiId: 1, busiType: 'TRIAL' }
  const submitted = { operateContent: '提交', operatorName: '林晓航', remark: '加急', operationType: 'ADD' }
  expect(await lin(outLogFactory, query)).toMatchObject([{ operateContent: '创建' }, submitted])
  expect((await lin(logs, { ...query, pageNum: 2, pageSize: 1 })).list).toMatchObject([submitted])
  await refused(chen(outLogFactory, query), 403)
})

it('counts order numbers by prefix and day', () => {
  setClock('2026-03-15T10:00')
  const numbers = [orderNumber('T'), orderNumber('T'), orderNumber('U'), orderNumber('T', '2026-03-01')]
  expect(numbers).toEqual(['T202603150001', 'T202603150002', 'U202603150001', 'T202603010001'])
})

it('finishes slow work once and after its time, unless it fails or its call was refused', async () => {
  const done = collection<{ name: string }>('trialWork')
  const start = slowWork<string>('trial', 600, name => {
    done.insert({ name })
    if (name === 'failing') throw new Error(name)
  })
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const refused = () => (start('refused'), Promise.reject(new Error('no')))
  start('failing')
  start('good')
  await expect(transaction(refused)).rejects.toThrow('no')
  await backend.request('/time')
  expect(done.all()).toEqual([])
  setClock(now() + 600_000)
  await Promise.all([backend.request('/time'), backend.request('/time')])
  expect(done.all()).toMatchObject([{ name: 'good' }])
  expect(logged).toHaveBeenCalledOnce()
})

it('lets no request pass while slow work is being finished', async () => {
  let isDone = false
  slowWork('waiting trial', 0, () => delay(20).then(() => (isDone = true)))(undefined)
  const first = backend.request('/time')
  await backend.request('/time')
  expect(isDone).toBe(true)
  await first
})

it('offers samples, and reads a picture by the name that it was uploaded with', async () => {
  demoCodes('试用门票', () => ({ 张三: 'T-1' }))
  const read = demoPictures('试用铭牌', () => [['LKV1', '浙A1']])
  const page = await (await backend.request('/development/samples')).text()
  expect(page).toMatch(/<img src="data:image\/png[^"]+" alt="T-1"/)
  expect(page).toContain('download="试用铭牌_LKV1_浙A1.png"')
  const upload = (name: string) => lin(cmsUpload, { file: new File(['x'], name) })
  const { url, key } = await upload('试用铭牌_LKV1_浙A1 (2).png')
  expect(read(url)).toEqual(['LKV1', '浙A1'])
  expect(read((await upload('holiday.png')).url)).toBeUndefined()
  expect(await lin(getAttachUrl, { fileKey: key })).toEqual({ data: url })
  await refused(lin(getAttachUrl, { fileKey: '../keys.json' }), 404)
})

const unzipped = (bytes: Uint8Array) =>
  Object.values(unzipSync(bytes))
    .map(file => strFromU8(file))
    .join()

const slidesIn = (bytes: Uint8Array) =>
  String(Object.keys(unzipSync(bytes)).filter(name => /slides\/slide\d+\.xml$/.test(name)).length)

it.each([
  [demoFile('试用.pdf', () => pdf('签收单', ['一辆'])), strFromU8, '%PDF'],
  [demoFile('试用.docx', () => textDocument('签收单', ['一辆'])), unzipped, '一辆'],
  [demoFile('试用.pptx', () => slides({ 签收单: ['一辆'] })), unzipped, '一辆'],
  [demoFile('很长.pptx', () => slides({ 签收单: range(13).map(String) })), slidesIn, '2'],
  [demoFile('试用.mp4', video), strFromU8, 'ftyp'],
  [demoPhoto('<车头>'), strFromU8, '&lt;车头&gt;'],
])('makes the demo file %s', async (address, read, content) => {
  const answer = await backend.request(address.replace('/shopApiPrefix', ''))
  expect(read(new Uint8Array(await answer.arrayBuffer()))).toContain(content)
})

it.each([
  ['内蒙古锡林郭勒盟', ['内蒙古锡林', '郭勒盟']],
  ['Jalan Sudirman', ['Jalan', 'Sudirman']],
  ['LKV4E2DB0RA1', ['LKV4E', '2DB0RA1']],
  ['a b 中', ['a b 中']],
  ['', ['']],
])('breaks "%s" between words where it can', (text, lines) =>
  expect(wrapped(text, 5).map(line => line.trim())).toEqual(lines),
)
