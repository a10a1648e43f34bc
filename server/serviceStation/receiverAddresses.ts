/*
 * Keeps each station's delivery addresses and serves listing, reading, deleting and saving them.
 * Requests go through a view limited to the caller's station, and answers leave out the owning
 * orgId. Saving a default address first clears the flag on the station's others.
 */
import { omit } from 'es-toolkit'
import { serviceStaff } from '@/api/audience'
import * as api from '@/api/serviceStation/intention'
import { collection, type Stored } from '@server/core/database'
import { visible } from '@server/core/records'
import { refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { stations } from '@server/stations/stations'
import { demoStations } from './serviceOrder/cast'

type Address = Omit<api.ReceiverAddress, 'id'> & { orgId: number }

const examples = [
  ['赵建国', '13705710011', '物流园路12号3号库'],
  ['钱卫东', '13705710022', '货运大道208号车队调度室'],
  ['孙丽华', '13705710033', '工业园区兴业路9号'],
]

export const receiverAddresses = collection<Address>('receiverAddresses', () =>
  demoStations.flatMap(orgId => {
    // Each demo station must exist in stations, as its region is copied into the examples.
    const { provinceCode, provinceName, cityCode, cityName, districtCode, districtName } =
      stations.get(orgId)!
    return examples.map(([contact, contactPhone, address], index) => ({
      orgId,
      contact,
      contactPhone,
      province: provinceCode,
      provinceName,
      city: cityCode,
      cityName,
      district: districtCode,
      districtName,
      address,
      isDefault: Number(index === 0),
    }))
  }),
)

const ours = visible(receiverAddresses, '收货地址', (address, { org }) => address.orgId === org.id)
export const shownAddress = (address: Stored<Address>) => omit(address, ['orgId'])

// The default address comes first, then the highest id, so newer ones lead.
serve(api.intentionReceiverAddressList, serviceStaff, (_, call) =>
  ours(call)
    .all()
    .sort((a, b) => b.isDefault - a.isDefault || b.id - a.id)
    .map(shownAddress),
)
serve(api.intentionReceiverAddressDetail, serviceStaff, ({ id }, call) => shownAddress(ours(call).need(id)))
serve(api.intentionDeleteAddress, serviceStaff, ({ id }, call) =>
  receiverAddresses.remove(ours(call).need(id).id),
)

serve(api.intentionAddOrUpdateAddress, serviceStaff, ({ id, ...form }, call) => {
  refuseWrong(api.addressChecks(form))
  // The owner is taken from the call, never from the form. The flag becomes 1 or 0, which the
  // list's sorting subtracts.
  const address = { ...form, orgId: call.org.id, isDefault: form.isDefault ? 1 : 0 }
  // When an existing address is saved as default, this loop clears it too; the upsert below sets
  // it again.
  if (address.isDefault)
    for (const other of ours(call).all()) receiverAddresses.update(other.id, { isDefault: 0 })
  receiverAddresses.upsert(id ? ours(call).need(id) : undefined, address)
})
