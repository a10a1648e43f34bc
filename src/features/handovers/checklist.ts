/*
 * Turns one half of an acceptance order into a checklist to work on, decides what keeps it from
 * being saved or submitted, and turns it back into lists of answers and photos. `checklistOf`
 * builds the groups and albums from the saved detail or from the dictionaries alone, and the
 * obstacle functions and `resultsOf` read that same structure. An obstacle pairs a key of
 * `outcomes` with the name of the first item or album concerned.
 */
import { omit } from 'es-toolkit'
import {
  handoverServers,
  type AcceptanceDetail,
  type AcceptanceItem,
  type Half,
  type HandoverArea,
} from '@/api/handovers'
import type { VisitPhoto } from '@/api/uploads'
import { loadDictionaries } from '@/services/dictionaries'
import { isEmpty, isSame } from '@/utils/form'

export const loadChecklistDictionaries = (area: HandoverArea) =>
  loadDictionaries(handoverServers[area].acceptanceSource, [
    'acceptance_part_type',
    'acceptance_part_item',
    'acceptance_pic_type',
  ])
export type ChecklistDictionaries = Awaited<ReturnType<typeof loadChecklistDictionaries>>

export interface CheckGroup {
  id?: number
  title: string
  children: (AcceptanceItem & { dicValue?: string })[]
  /** The list was never saved. Only then does a group without items count as unfinished. */
  isFresh: boolean
}

interface Checklist {
  checkData: CheckGroup[]
  picList: { attachCode: string; attachName?: string; isMust?: string; imgList: VisitPhoto[] }[]
}

/** Returns one half of an order as it was saved, or fresh from the dictionaries. */
export function checklistOf(
  detail: AcceptanceDetail,
  half: Half,
  dictionaries: ChecklistDictionaries,
  isFresh = false,
): Checklist {
  const {
    acceptance_part_type: types,
    acceptance_part_item: items,
    acceptance_pic_type: kinds,
  } = dictionaries
  const photos = isFresh
    ? kinds.map(({ dicCode, dicValue }) => ({
        attachCode: String(dicCode),
        attachName: dicValue,
        attachUrlList: [],
      }))
    : (detail[`${half}AttachResponseList`] ?? [])
  // The groups follow the dictionary's part types in both modes, so a saved item whose `partType`
  // matches none of them appears in no group. Fresh items drop the dictionary entry's `id` and
  // start with `beQualified` as ''.
  return {
    checkData: types.map(type => ({
      id: type.id,
      title: type.dicValue,
      isFresh,
      children: isFresh
        ? items
            .filter(({ parentId }) => parentId === type.id)
            .map(entry => ({
              ...omit(entry, ['id']),
              itemCode: String(entry.dicCode),
              beQualified: '',
              exceptionDesc: '',
            }))
        : (detail[`${half}ItemDTOList`] ?? [])
            .filter(({ partType }) => isSame(partType, type.dicCode))
            .map(item => ({ ...item, dicValue: item.itemName })),
    })),
    picList: photos.map(({ attachUrlList, ...kind }) => ({
      ...kind,
      isMust: kinds.find(({ dicCode }) => String(dicCode) === kind.attachCode)?.extCode1,
      imgList: attachUrlList.map(url => ({ url })),
    })),
  }
}

/**
 * The strict comparison with the number 0 keeps an item that still holds '' from counting as a
 * failure.
 */
export const failuresOf = ({ children }: CheckGroup) => children.filter(item => item.beQualified === 0)
const isUnanswered = ({ beQualified }: AcceptanceItem) => isEmpty(beQualified)
const isUnfinished = ({ children, isFresh }: CheckGroup) =>
  children.length ? children.some(isUnanswered) : isFresh

/** The status of the result prompt, and the keys of its texts. */
export const outcomes = {
  saved: ['success', 'saveSuccess'],
  submitted: ['success', 'submitSuccess'],
  undescribed: ['fail', 'saveFail', 'exceptionDeclaration'],
  failed: ['fail', 'submitFail', 'unqualifiedMessage'],
  unfinished: ['warning', 'unfinished', 'outstandingMessage'],
  noPhotos: ['warning', 'unfinished', 'confirmMessage'],
} as const
export type Outcome = keyof typeof outcomes

/** The reason why a list can't be saved or sent, and the first item or photo that it is about. */
type Obstacle = [Outcome, about?: string]

/**
 * Only a failed item without a description blocks saving. Unanswered items don't, so a half-done
 * inspection can be stored.
 */
export function saveObstacle({ checkData }: Checklist): Obstacle | undefined {
  const undescribed = checkData.flatMap(failuresOf).find(item => isEmpty(item.exceptionDesc))
  if (undescribed) return ['undescribed', undescribed.dicValue]
}

/**
 * The order decides what the user reads first: with one item at 0 and another unanswered, the
 * result is 'failed' with the name of the former. A failure blocks submission even when it is
 * described.
 */
export function submitObstacle({ checkData, picList }: Checklist): Obstacle | undefined {
  const [failure] = checkData.flatMap(failuresOf)
  if (failure) return ['failed', failure.dicValue]
  const unfinished = checkData.find(isUnfinished)
  // A fresh group without items has nothing to name, so the second element is undefined then.
  if (unfinished) return ['unfinished', unfinished.children.find(isUnanswered)?.dicValue]
  const photos = picList.find(({ isMust, imgList }) => isMust === '1' && !imgList.length)
  if (photos) return ['noPhotos', photos.attachName]
}

/**
 * Undoes the grouping: items keep the order of their groups, and `{ url }` objects become plain
 * strings again.
 */
export const resultsOf = ({ checkData, picList }: Checklist) => ({
  itemList: checkData.flatMap(group => group.children),
  picList: picList.map(({ imgList, ...kind }) => ({ ...kind, attachUrlList: imgList.map(({ url }) => url) })),
})
