import dayjs from 'dayjs'
import {
  newTask,
  operateLicenses,
  type BeidouBooking,
  type BeidouVinBooking,
  type InsuranceBooking,
} from '@/api/marketing/insurance'
import { asCode } from '@/utils/asCode'
import { approvals, seedsWithRequests } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { timeText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { dmsDictionaries } from '@server/core/dictionaries'
import { demoPhoto } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { hangzhou } from '@server/marketing/cast'
import { sentBackBy, todoSources } from '@server/office/todos'
import { trucks, truckWithVin } from '@server/trucks/trucks'
import { contracts, mayChange, responsibleFor } from './contracts'
import { daysAgo, demoContractIds, demoPlate } from './demo'
import { contractOf, ordersOf } from './orders'
import { contractRequests, isValid, stateOf } from './requests'

dmsDictionaries.add({ insuranceCompany: { 1: '安途财险', 2: '恒泰财险', 3: '瑞和保险', 4: '长顺财险' } })

/** The task of insuring all trucks of a contract and registering them with Beidou. */
export interface RegistrationTask {
  contractId: number
  documentNumber: string
  createTime: string
  /** `newTask`, or 2 for an old one. */
  type: number
}

/** A demo task has the id of its contract. */
export const registrationTasks = collection<RegistrationTask>('registrationTasks', () =>
  contracts
    .demo(contract => ordersOf(contract).some(order => order.producedAt))
    .map(contract => {
      const createTime = ordersOf(contract).find(order => order.producedAt)!.producedAt!
      const type = createTime > daysAgo(60) ? newTask : 2
      return {
        id: contract.id,
        contractId: contract.id,
        documentNumber: orderNumber('BD', createTime),
        createTime,
        type,
      }
    }),
)

export type Kind = 'insurance' | 'beidou'

/** A submission for some trucks. Of the three lists, only that of the submitted form is filled. */
export interface Registration {
  taskId: number
  kind: Kind
  vins: string[]
  createTime: string
  /** Missing if no approval was needed. */
  auditFlowId?: number
  policies?: InsuranceBooking[]
  groups?: BeidouBooking[]
  trucks?: BeidouVinBooking[]
  notOperateLicenseReason?: string
}

export const registrationRequests = {
  insurance: contractRequests('保险数据登记'),
  beidou: contractRequests('北斗数据登记', {
    passed: ({ id }) => storePlates(registrations.only({ auditFlowId: id })),
  }),
}

export function platesIn({ groups = [], trucks: single = [] }: Pick<Registration, 'groups' | 'trucks'>) {
  const plates = [
    ...single.map(one => ({ vin: one.vin, plate: asCode(one.carNumber) })),
    ...groups.flatMap(({ vins, carNumber }) => {
      const joined = carNumber.split(',').map(asCode)
      return vins.map(({ truckVin: vin }, nth) => ({ vin, plate: joined[nth] }))
    }),
  ]
  return plates.filter(one => one.plate)
}

/** Stores the plates in the register of trucks, where the stations find them. */
export function storePlates(registration: Registration) {
  for (const { vin, plate } of platesIn(registration)) trucks.update(truckWithVin(vin)!.id, { plate })
}

const pages = { beidou: 'uploadNew2?formType=bd', insurance: 'upload?formType=bx' }
export const pageOfTask = ({ id }: { id: number }, kind: Kind, type: 'view' | 'upload') =>
  `/marketing/crm/insurance/${pages[kind]}&type=${type}&id=${id}`

export const vinsOf = (task: RegistrationTask) => ordersOf(contractOf(task)).flatMap(({ vin }) => vin ?? [])

/**
 * Demo submissions for all trucks of a task. For Beidou, the first truck is in the form for groups, the others in that
 * for single trucks. 陈立's submissions had an approver, and his latest ones wait or were rejected.
 */
function demoRegistrationsOf(task: Stored<RegistrationTask>): Registration[] {
  const contract = contractOf(task)
  const { atGate, onTheRoad, fetched } = demoContractIds
  if ([onTheRoad, fetched].includes(contract.id)) return []

  const isRecent = contract.id === atGate
  const vins = vinsOf(task).slice(0, isRecent ? 3 : undefined)
  const createTime = timeText(dayjs(task.createTime).add(1, 'day'))
  const booking = { insuranceId: task.id, registerStatus: 'submit' }
  const picture = (name: string) => [{ url: demoPhoto(name), fileName: `${name}.jpg` }]
  const proof = (vin: string) => ({
    ...booking,
    carNumber: demoPlate(vin, contract),
    bdsStartDate: createTime.slice(0, 10),
    driverAttachments: picture('行驶证'),
    bdsAttachments: picture('道路运输证'),
  })
  const submitted = (kind: Kind, covered: string[], state: 'waiting' | 'rejected') => ({
    taskId: task.id,
    kind,
    vins: covered,
    createTime,
    auditFlowId:
      contract.ownerId === cast.salesperson.memberId
        ? registrationRequests[kind].demo(
            contract,
            createTime,
            isRecent ? state : 'passed',
            pageOfTask(task, kind, 'view'),
          )
        : undefined,
  })
  const [first, ...others] = vins
  const policy = {
    ...booking,
    vins: vins.map(truckVin => ({ truckVin })),
    insuranceName: '安途财险',
    insuranceStartDate: createTime.slice(0, 7),
    ...hangzhou,
    attachments: picture('交强险保单'),
  }
  return [
    { ...submitted('insurance', vins, 'waiting'), policies: [policy] },
    {
      ...submitted('beidou', [first], 'rejected'),
      groups: [{ ...proof(first), vins: [{ truckVin: first }], bdsStartDate: createTime.slice(0, 7) }],
    },
    {
      ...submitted('beidou', others, 'waiting'),
      trucks: others.map(vin => ({ ...proof(vin), vin, operateLicense: operateLicenses.yes })),
    },
  ]
}

export const registrations = collection<Registration>('registrations', () =>
  registrationTasks.demo().flatMap(demoRegistrationsOf),
)
seedsWithRequests.push(registrations)

export const registrationsOf = (task: { id: number }, kind: Kind) =>
  registrations.where('taskId', task.id).filter(one => one.kind === kind)

/** The trucks whose registration has passed. */
export const registeredVins = (task: { id: number }, kind: Kind) =>
  registrationsOf(task, kind).flatMap(one => (stateOf(one) === 'passed' ? one.vins : []))

/** The trucks without a passed or waiting registration of this kind. */
export function openVins(task: Stored<RegistrationTask>, kind: Kind) {
  const taken = registrationsOf(task, kind).flatMap(one => (isValid(one) ? one.vins : []))
  return vinsOf(task).filter(vin => !taken.includes(vin))
}

/** The last request about some of these trucks. */
function requestAbout(vins: string[], task: Stored<RegistrationTask>, kind: Kind) {
  const last = registrationsOf(task, kind).findLast(one => one.vins.some(vin => vins.includes(vin)))
  return approvals.get(last?.auditFlowId)
}

const forms = [
  ['beidou', '北斗数据上传'],
  ['insurance', '保险数据上传'],
] as const

// Trucks without a registration are a to-do of the member who looks after the contract.
todoSources.push(member => {
  const own = registrationTasks.all(task => mayChange(contractOf(task), { member }))
  return own.flatMap(task =>
    forms.flatMap(([kind, bizTypeDesc]) => {
      const contract = contractOf(task)
      const { contractNumber, buyer } = contract
      const open = openVins(task, kind)
      if (!open.length) return []
      return {
        creatorId: cast.headquarters.memberId,
        ownerId: responsibleFor(contract),
        bizNo: task.documentNumber,
        bizTypeDesc,
        title: `${contractNumber} ${buyer}：${open.length}台车待登记`,
        appUrl: pageOfTask(task, kind, 'upload'),
        submitted: task.createTime,
        due: dayjs(task.createTime).add(30, 'day'),
        sentBack: sentBackBy(requestAbout(open, task, kind)),
      }
    }),
  )
})
