import type { ApplyDetail, ApplyForm } from '@/api/serviceStation/serviceApply'
import { stored } from '@/device/storage'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'

type DeparturePoint = Pick<ApplyForm, 'longitude' | 'latitude'> & { address: string }

/** The one that was chosen last. The next application begins with it. */
export const currentPoint = stored<DeparturePoint>('currentPoint')

export interface Entries {
  point?: DeparturePoint
  mileage: string
  reason: string
  useServiceTruck: string
}

/** What an application holds. The form of one without a departure begins with the last one. */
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

/** What stands in the way of saving or committing. Only an outing has a mileage and a departure. */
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
