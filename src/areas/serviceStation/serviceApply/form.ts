import type { ApplyDetail, ApplyForm } from '@/api/serviceStation/serviceApply'
import { stored } from '@/device/storage'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'

type DeparturePoint = Pick<ApplyForm, 'longitude' | 'latitude'> & { address: string }

/** The departure that was chosen last, with which the next application begins. */
export const currentPoint = stored<DeparturePoint>('currentPoint')

export interface Entries {
  point?: DeparturePoint
  mileage: string
  reason: string
  useServiceTruck: string
}

/** The entries of an application. A form without a departure begins with the last one that was chosen. */
export const entriesOf = (
  { baseInfo: { workerDepartAddress: address }, outgoingInfo }: ApplyDetail,
  isEditing: boolean,
): Omit<Entries, 'reason'> => ({
  point: address
    ? { address, longitude: outgoingInfo?.longitude, latitude: outgoingInfo?.latitude }
    : isEditing
      ? currentPoint.get()
      : undefined,
  mileage: String(outgoingInfo?.originalMileage ?? ''),
  useServiceTruck: '',
})

/** The checks before saving or committing. Only an outing has a mileage and a departure. */
export function checksOf(
  {
    isOuting,
    isEditing,
    point,
    mileage,
    reason,
  }: Omit<Entries, 'useServiceTruck'> & Record<'isOuting' | 'isEditing', boolean>,
  commits: boolean,
): Check[] {
  const ofOuting: Check[] = [
    [!commits && !mileage, '请输入外出单程里程数'],
    [(commits || isEditing) && !/^[+-]?\d+(\.\d+)?$/.test(mileage), '外出单程里程数输入有误'],
    [commits && !point?.address, '请选择出发地'],
  ]
  return [...(isOuting ? ofOuting : []), [isEmpty(reason), '请输入原因']]
}
