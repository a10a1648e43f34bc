/*
 * Gives the states of a truck body application their texts and colours, and tells which task a
 * state brings. The number in an application's status is the key throughout, taken from
 * bodyStatuses.
 */
import { bodyStatuses } from '@/api/marketing/van'
import { codes } from '@/utils/codes'

/**
 * Contains returned, which the stages below leave out.
 */
export const statuses = codes<number>([
  [bodyStatuses.returned, '已创建', 'grey'],
  [bodyStatuses.review, '申请确认', 'amber'],
  [bodyStatuses.production, '生产确认', 'amber'],
  [bodyStatuses.photos, '照片提交', 'blue'],
  [bodyStatuses.photoReview, '照片审核', 'amber'],
  [bodyStatuses.photoRecheck, '照片复核', 'amber'],
  [bodyStatuses.collection, '待领取', 'amber'],
  [bodyStatuses.collected, '已领取', 'grey'],
])

/** The states, with the texts of the application's own page. */
export const stages = codes([
  [bodyStatuses.review, '上装申请审核', 'amber'],
  [bodyStatuses.production, '上装生产确认', 'amber'],
  [bodyStatuses.photos, '上装照片提交'],
  [bodyStatuses.photoReview, '上装照片审核', 'amber'],
  [bodyStatuses.photoRecheck, '上装照片复核', 'amber'],
  [bodyStatuses.collection, '待领取', 'amber'],
  [bodyStatuses.collected, '已领取', 'grey'],
])

/** The step that a dealer or the factory has to do, by the application's state. */
const dealersTasks = { [bodyStatuses.returned]: 'apply', [bodyStatuses.photos]: 'sendPhotos' } as const
/**
 * Applications and production are decided, photos are reviewed; as const keeps these words as
 * literal types.
 */
const factoryTasks = {
  [bodyStatuses.review]: 'decide',
  [bodyStatuses.production]: 'decide',
  [bodyStatuses.photoReview]: 'review',
  [bodyStatuses.photoRecheck]: 'review',
} as const
/**
 * Gives undefined where that side has nothing to do: photos is 'sendPhotos' for a dealer but
 * undefined at the factory.
 */
export const taskAt = (status: number, isAtFactory: boolean) =>
  (isAtFactory ? factoryTasks : dealersTasks)[status]

/**
 * The numbers are not consecutive, so a position in the list can't replace the code.
 */
export const sources = codes([
  [1, 'Korvel卡车APP'],
  [2, 'Korvel卡车商家版APP'],
  [3, 'Korvel商家管理平台'],
  [4, '后台业务管理系统'],
  [10, '400系统'],
])
