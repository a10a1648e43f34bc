import { asksForVoice } from '@/api/gcustomer/visits'
import { visitStatuses, visitTypes, type VisitAddress } from '@/api/visits'
import {
  addressCard,
  cards,
  goalsCheck,
  isCancellable,
  isOfType,
  onceStarted,
  validateAll,
  validateOnSave,
  wholeCustomerQuestion,
} from '@/features/visits/forms'
import { briefTalk } from '@/features/visits/talks'
import { placeChecks } from '@/features/visits/rules'
import type { Rule, VisitForm } from '@/features/visits/useVisitRun'
import { isNotDepart, type Visit } from '@/features/visits/visitRecord'
import { locateAnywhere } from '@/services/worldAddress'
import { isEmpty } from '@/utils/form'
import VisitVoice from './VisitVoice.vue'

const { departed, completed } = visitStatuses
const { offline, phone, innerWork } = visitTypes

const consent = {
  title: '该客户信息的录入是否有征求客户同意？',
  content:
    '根据国际数据合规性要求，如果有录入客户的私人信息如姓名、手机号、邮箱等信息时，需告知并征求客户的同意，请确认该客户信息的录入是否有征求客户的同意',
}

const validateAddress = (point: VisitAddress, label: string): Rule[] => [
  ...placeChecks(point, `请选择${label}省市区`, `请填写${label}详细地址`),
  [isEmpty(point.areaName), '请填写城市'],
]

const isOnTheWay = (visit: Visit) => visit.status === departed && !isNotDepart(visit)

export const versionThree: VisitForm = {
  cards: {
    commonModule: { ...cards.commonModule, props: () => ({ basicsOnly: true }) },
    departAddress: cards.departAddress,
    startAddress: addressCard('start', { withoutPhotos: true }),
    midPoints: { ...cards.midPoints, shows: visit => isOnTheWay(visit) || cards.midPoints.shows(visit) },
    visitPurpose: { view: cards.visitPurpose.view, props: () => ({ talk: briefTalk }) },
    visitVoice: {
      view: VisitVoice,
      shows: visit => visit.customerSound === 1 && onceStarted(offline, phone)(visit),
    },
    customerRequirement: cards.customerRequirement,
    cardPainPoint: cards.cardPainPoint,
    cardTransportCapacity: cards.cardTransportCapacity,
    visitNextSteps: { ...cards.visitNextSteps, props: () => ({ always: true }) },
    todayCost: cards.todayCost,
    visitSummary: { ...cards.visitSummary, props: () => ({ followsVoice: false }) },
    endAddress: cards.endAddress,
    visitEndModule: cards.visitEndModule,
  },
  checks: {
    setOut: visit => [goalsCheck(visit), ...validateAddress(visit.departAddress, '出发地')],
    start: visit => [goalsCheck(visit), ...validateAddress(visit.startAddress, '开始拜访')],
    end: visit => [
      'visitPurpose',
      !isOfType(visit, phone) && 'visitPurpose.validateAll',
      ...validateAll(visit),
      'visitVoice',
      consent,
      'visitVoice.checkVoice',
      'visitEndModule',
      isOfType(visit, phone) && { content: '请确定是否结束拜访' },
    ],
    save: visit => [
      ...validateOnSave(visit),
      visit.status === completed && !isOfType(visit, innerWork) && wholeCustomerQuestion,
    ],
  },
  position: { limit: 10_000, source: locateAnywhere },
  listsAfterSave: visit => visit.status === completed && asksForVoice(visit),
  canCancel: isCancellable,
}
