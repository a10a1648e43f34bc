import { expect, it } from 'vitest'
import { feedbackAdd, getFeedBackList, getOrderDetail } from '@/api/svcdesk/feedback'
import { cast } from '@server/core/cast'
import { demoFile, demoPhoto } from '@server/core/files'
import { Refusal } from '@server/core/refusal'
import { backend, person, refused } from '@server/testing'

function upload(file: File, token = person(cast.serviceAdvisor).session.access_token) {
  const body = new FormData()
  body.append('file', file)
  return backend.request('/api/korvel/korvel/v1/cms/upload', {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
    body,
  })
}

it('keeps an uploaded file and sends it back, whole or in part', async () => {
  const answer = await upload(new File(['0123456789'], 'photo.PNG', { type: 'image/png' }))
  const { url, name } = await answer.json()
  expect(name).toBe('photo.PNG')
  const path = url.replace(/.*ApiPrefix/, '')
  const file = await backend.request(path)
  expect(file.headers.get('Content-Type')).toBe('image/png')
  expect(file.headers.get('X-Content-Type-Options')).toBe('nosniff')
  expect(file.headers.get('Cache-Control')).toMatch(/^private.*immutable$/)
  expect(await file.text()).toBe('0123456789')
  const part = await backend.request(path, { headers: { Range: 'bytes=2-4' } })
  expect([part.status, await part.text()]).toEqual([206, '234'])
})

it('names a stored file under the origin by which the app comes now', async () => {
  const ask = person(cast.serviceAdvisor)
  const path = demoPhoto('仪表盘')
  const report = (picture: string) =>
    ask(feedbackAdd, {
      terminalId: 1,
      systemCode: 'zedmo',
      customerName: '林晓航',
      customerPhone: '13800138000',
      content: '页面打不开',
      issueTypeId: 11,
      attachment: { imageUrlList: [picture], videoUrlList: [] },
    })
  await refused(report('https://elsewhere.example/a.png'), /文件未上传成功/)
  await report(`http://localhost:3000${path}`)
  const [{ id }] = (await ask(getFeedBackList, { status: 0, pageNum: 1, pageSize: 1 })).list!
  const answer = await backend.request(`http://korvel.local:3001/${getOrderDetail.path}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${ask.session.access_token}` },
    body: JSON.stringify({ id }),
  })
  expect((await answer.json()).attachment.imageUrlList).toEqual([`http://korvel.local:3001${path}`])
})

it.each([
  ['a page', new File(['<script>'], 'page.html', { type: 'text/html' }), 400],
  ['a drawing, which may hold scripts', new File(['<svg/>'], 'a.svg', { type: 'image/svg+xml' }), 400],
  ['a page that calls itself a picture', new File(['<script>'], 'page.html', { type: 'image/png' }), 200],
  ['a recording', new File(['OggS'], 'talk.ogg'), 200],
  ['a track', new File(['<gpx/>'], 'trip.gpx'), 200],
  ['a photo without a name', new File(['x'], 'blob', { type: 'image/jpeg' }), 200],
])('judges a file by its type: %s', async (_, file, status) => {
  const answer = await upload(file)
  expect(answer.status).toBe(status)
  if (status === 200) expect((await answer.json()).url).toMatch(/\.(png|jpe?g|ogg|gpx)$/)
})

it('takes and shows nothing else', async () => {
  expect((await upload(new File(['x'], 'a.png'), 'unknown')).status).toBe(401)
  expect((await backend.request('/files/..%2Fkeys.json')).status).toBe(404)
  expect((await backend.request('/files/missing.png')).status).toBe(404)
})

it('makes a demo file when it is fetched, again if that failed, and no second time', async () => {
  let tries = 0
  const address = demoFile('一次写不成.txt', () => {
    if (!tries++) throw new Refusal('磁盘已满')
    return '产品手册'
  })
  const fetched = () => backend.request(address.replace('/shopApiPrefix', ''))
  expect((await fetched()).status).toBe(400)
  expect(await (await fetched()).text()).toBe('产品手册')
  await fetched()
  expect(tries).toBe(2)
})
