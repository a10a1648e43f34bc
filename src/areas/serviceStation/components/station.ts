import { stationSource } from '@/api/dictionary'
import { canOutUser, dispatchGroups } from '@/api/serviceStation/serviceOrder'
import { dial } from '@/device/phone'
import { handOver } from '@/kit/page/handOver'
import type { ChosenPlace } from '@/kit/places/chosenPlace'
import { toast } from '@/runtime/feedback'
import { useDictionary } from '@/services/dictionaries'
import { useUserStore } from '@/store/modules/user'

/** Stands below the last row of a station's list. */
export const listEnd = '——— 坚守品质底线 ———'

/** The entries of a dictionary that the stations' server keeps. */
export const useStationCodes = (type: string) => useDictionary(stationSource, type, '获取字典码时出错')

export const callContact = (phone?: string) => (phone ? dial(phone) : toast('电话号码不能为空'))

/** The factory's people watch and approve, and a station's people do the work. */
export const isFactoryUser = () => useUserStore().isAtFactory

/** The people whom the user's station can send out. */
export const loadCrew = () =>
  canOutUser({ groupId: dispatchGroups[useUserStore().settings?.fictitionFlag ? 'social' : 'company'] })

/** The whole address of a place that was chosen on the map. */
export const addressOf = ({ provinceName, cityName, areaName, address }: ChosenPlace) =>
  [...new Set([provinceName, cityName, areaName, address])].join('')

/** Why an order goes to another station. Handed from the order list to the list of stations, and on to a station's page. */
export const transferReason = handOver<string>('transferReason')
