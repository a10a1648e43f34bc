import { usePage } from '@/runtime/usePage'

/**
 * For a submission's `next` on a page that stays open: runs `act` after the toast, and keeps the buttons locked until then.
 */
export function useAfterToast() {
  const { after } = usePage()
  return (act: () => unknown) => () => after(300, act)
}
