import type { PhotoStore } from '@/api/uploads'
import { usePage } from '@/runtime/usePage'

/** A store for videos, which covers the page during an upload, since that takes long. */
export function useVideoStore(store: PhotoStore): PhotoStore {
  const { loading } = usePage()
  return (form, options) => loading('正在上传...', () => store(form, options))
}
