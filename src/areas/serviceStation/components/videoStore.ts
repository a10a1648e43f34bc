import type { PhotoStore } from '@/api/uploads'
import { usePage } from '@/runtime/usePage'

/** A video takes long, so the page says that it is on its way. */
export function useVideoStore(store: PhotoStore): PhotoStore {
  const { loading } = usePage()
  return (form, options) => loading('正在上传...', () => store(form, options))
}
