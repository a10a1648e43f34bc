import { usePage } from '@/runtime/usePage'

/** For a submission's `next`, where the page lives on: the lock holds while the toast is read, and then ends. */
export function useAfterToast() {
  const { after } = usePage()
  return (act: () => unknown) => () => after(300, act)
}
