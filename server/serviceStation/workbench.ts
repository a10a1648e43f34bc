import dayjs from 'dayjs'
import { signedIn } from '@/api/audience'
import {
  getAcceptanceList,
  getAgentStartAcceptance,
  getBootOrderList,
  queryAccessories,
} from '@/api/serviceStation/serviceStation'
import { now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { html, htmlPage } from '@server/core/html'
import { pageOf } from '@server/core/lists'
import { organisations } from '@server/core/people'
import { route, serve, type Call } from '@server/core/serve'
import { demoVin } from '@server/trucks/trucks'
import { materials } from './stock'

serve(queryAccessories, signedIn, (_, { address }) => address('share/web/parts'))

route('get', 'share/web/parts', http => {
  const rows = materials
    .all()
    .map(({ materialNo, materialName }) => html`<p>${materialName} <small>${materialNo}</small></p>`)
  return http.html(htmlPage('配件图册', rows))
})

type Step = 'pending' | 'acceptance' | 'startUp'
const steps: Record<Step, string> = { pending: '待处理', acceptance: '收车验收', startUp: '待开机' }
const countries = ['Brazil', 'Kazakhstan', 'Thailand', 'Chile']

/** Trucks on their way to customers of the organisations abroad. */
const handovers = collection<{ orgId: number; step: Step; vin: string; countryName: string; at: number }>(
  'handovers',
  () =>
    organisations
      .all(({ orgExtType }) => orgExtType === 'INTL_SOCIAL')
      .flatMap(({ id: orgId }) =>
        Array.from({ length: 9 }, (_, index) => ({
          orgId,
          step: (['pending', 'acceptance', 'startUp'] as const)[index % 3],
          vin: demoVin(300 + index),
          countryName: countries[index % countries.length],
          at: now() - index * 20 * 3_600_000,
        })),
      ),
)

const at = ({ org }: Call, ...wanted: Step[]) =>
  handovers.all(({ orgId, step }) => orgId === org.id && wanted.includes(step))

serve(getAgentStartAcceptance, signedIn, (_, call) => ({
  pendingCount: at(call, 'pending').length,
  acceptanceCount: at(call, 'acceptance').length,
  startUpCount: at(call, 'startUp').length,
}))

const listOf = (orders: ReturnType<typeof at>, page: object) =>
  pageOf(orders, page, ({ id, vin, countryName, step, at: time }) => ({
    id,
    code: `HO${id}`,
    vin,
    countryName,
    createTime: dayjs(time).format('YYYY-MM-DD HH:mm'),
    statusName: steps[step],
  }))
serve(getAcceptanceList, signedIn, (page, call) => listOf(at(call, 'pending', 'acceptance'), page))
serve(getBootOrderList, signedIn, (page, call) => listOf(at(call, 'startUp'), page))
