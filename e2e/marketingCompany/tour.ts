import { queryLeaveFactory } from '@/api/marketing/deliveryOperation'
import { getCarShipOutInfo } from '@/api/marketing/outScanCode'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const trucks = async (ask: Ask, hasLeft: boolean) =>
  (await ask(queryLeaveFactory, { hasLeft, pageNum: 1, pageSize: 3 })).list
const truck = (hasLeft: boolean) => async (ask: Ask) => {
  const [{ id, vin }] = await trucks(ask, hasLeft)
  return { id, vin }
}
const lookedUp = (hasLeft: boolean) => async (ask: Ask) => ({
  outScanCodeData: await ask(getCarShipOutInfo, await truck(hasLeft)(ask)),
})

export default tour('/marketing/marketingCompany', cast.headquarters, {
  'outScanCode/confirmOutInfo': { stored: lookedUp(false) },
  'outScanCode/OutInfoDetail': { stored: lookedUp(true) },
  'signList/signConfirm': { query: truck(true) },
  'signList/truckCheck': {
    query: async ask => ({ vinList: (await trucks(ask, false)).map(one => one.vin).join() }),
  },
  'deliveryOperation/detail': { query: truck(true) },
  'deliveryOperation/noDelivery': { query: truck(false) },
  'deliveryOperation/sentCarsDetails': { query: truck(true) },
  'deliveryOperation/reuploadReceiptForm': { stored: async ask => ({ selectList: await trucks(ask, true) }) },
  'scanVerification/index': { as: cast.serviceAdvisor },
  'scanVerification/detail': { as: cast.serviceAdvisor, query: { id: 15, userId: 7, userToken: 100 } },
})
