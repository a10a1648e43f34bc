import { delay } from 'es-toolkit'
import { setTransport, type Transport } from '@/api/operation'
import { simulate } from '@/device/platform'
import { setLanguage } from '@/locale'
import request from '@/request'

const here = { longitude: 113.94, latitude: 22.52 }

const answer = (transport: Transport) => () => setTransport(transport)
/** An answer without rows that suits any operation. */
const nothing = () => Object.assign([], { list: [], data: [], total: 0 })

const setWidth = (width: string) => () => {
  document.querySelector<HTMLElement>('#app')!.style.maxWidth = width
}

/** What surrounds a component. An address can name the choices: `&server=failed&language=English`. */
export const switches: Record<string, Record<string, () => unknown>> = {
  server: {
    normal: answer(request),
    empty: answer(async () => nothing()),
    failed: answer(() => Promise.reject({ message: '服务器开小差了，请稍后再试' })),
    late: answer((...call) => delay(3000).then(() => request(...call))),
  },
  phone: {
    none: () => simulate({ platform: undefined, simNumber: undefined }),
    Android: () => simulate({ platform: 'android', simNumber: '13800138003' }),
    iPhone: () => simulate({ platform: 'ios', simNumber: '13800138003' }),
  },
  position: {
    found: () => simulate({ position: here }),
    refused: () => simulate({ position: 'refused' }),
    slow: () => simulate({ position: { ...here, after: 5000 } }),
  },
  upload: {
    stored: () => simulate({ upload: undefined }),
    refused: () => simulate({ upload: 'refused' }),
    lost: () => simulate({ upload: 'lost' }),
  },
  language: { 中文: () => setLanguage('zh-Hans'), English: () => setLanguage('en') },
  width: { normal: setWidth(''), narrow: setWidth('320px') },
}

export const turnSwitches = (query: Record<string, string>) =>
  Promise.all(Object.entries(switches).map(([name, choices]) => choices[query[name]]?.()))
