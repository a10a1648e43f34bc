import type { ServiceCenter } from '@/api/digitalMarketing/options'

/** The question before the registration place changes. It names the store, if the lead goes to another one. */
export const transferWarning = (other?: Pick<ServiceCenter, 'name'>) => ({
  content: `如修改上牌地点会将此线索转出${other ? `到${other.name}` : ''},请确定是否修改上牌地点`,
})
export const noCentre = '未找到目标交付中心'
