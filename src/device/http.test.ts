import { afterEach, expect, it } from 'vitest'
import { enterApp, leaveApp, phoneFiles, refusal } from '@/testing/phone'

afterEach(leaveApp)

/** How each client changes a JSON answer. */
const readers = {
  android(text: string) {
    if (/^".*"$/.test(text)) return text.slice(1, -1)
    if (/^-?\d+$/.test(text) && Math.abs(Number(text)) > 2 ** 31 - 1)
      throw refusal('NumberFormatException', `For input string: "${text}"`)
    return text && JSON.parse(text)
  },
  ios(text: string) {
    try {
      return JSON.parse(text)
    } catch {
      return 'The data couldn’t be read because it isn’t in the correct format.'
    }
  },
}

const answers = [
  '{"id":1,"name":"0012"}',
  '[1,"2"]',
  '12',
  '2147483648',
  '"0012"',
  '"a \\"b\\" \\\\n"',
  'true',
  'null',
  '',
]

it.each(['android', 'ios'] as const)(
  'has the text of an answer as the server wrote it, on %s',
  async platform => {
    let text = ''
    enterApp(platform, {
      '@capacitor/core': {
        CapacitorHttp: {
          request: async () => ({
            status: 200,
            headers: {
              'Content-Type': 'application/json;charset=UTF-8',
              'Content-Length': String(text.length),
              'Set-Cookie': 'a=1; Path=/, b=2',
              'Content-Disposition': 'attachment; filename="合同.json"',
            },
            data: readers[platform](text),
          }),
        },
      },
    })
    const { http } = await import('./http')
    const { cookieIn } = await import('./cookies')
    const get = () => http('https://host.example/a', { method: 'GET', headers: {}, timeOut: 1000 })
    const read: string[] = []
    for (text of answers) read.push(await (await get()).text())
    expect(read).toEqual(answers)
    text = '{}'
    expect(cookieIn(await get(), 'b')).toBe('2')
  },
)

it('fails where the phone found no server', async () => {
  enterApp('android', {
    '@capacitor/core': {
      CapacitorHttp: {
        request: () => Promise.reject(refusal('ConnectException', 'Failed to connect to 1.2.3.4:443')),
      },
    },
  })
  const { http } = await import('./http')
  await expect(
    http('https://host.example/a', { method: 'POST', headers: {}, timeOut: 1000 }),
  ).rejects.toThrow('Failed')
})

it('asks the user of a full phone to make room for an upload', async () => {
  const { plugins } = phoneFiles('android')
  const writeFile = () => Promise.reject(refusal('OS-PLUG-FILE-0013', "'writeFile' failed"))
  Object.assign(plugins['@capacitor/filesystem'].Filesystem, { writeFile })
  enterApp('android', plugins)
  const { http } = await import('./http')
  const body = new FormData()
  body.append('file', new File(['talk'], '语音.m4a'))
  const answer = await http('https://host.example/a', { method: 'POST', headers: {}, timeOut: 1000, body })
  expect(await answer.json()).toEqual({ message: '手机存储空间不足，请清理后重新上传' })
  expect(answer.status).toBe(507)
})
