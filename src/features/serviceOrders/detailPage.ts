import { useUserStore } from '@/store/modules/user'

/** Returns the address of a service order's detail, for this user. */
export const orderDetailPage = () =>
  `/serviceStation/serviceOrder/${useUserStore().isAtFactory ? 'factoryDetail' : 'franchiseDetail'}` as const
