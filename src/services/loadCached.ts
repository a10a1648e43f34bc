import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { useUserStore } from '@/store/modules/user'

const freshFor = 30 * 60_000

const useAnswers = defineStore('cachedAnswers', () => ({
  kept: markRaw(new Map<string, { at: number; answer: any }>()),
}))

/**
 * Keeps the answer of a request for half an hour, for data that rarely changes, such as the company's branches. Don't change
 * the answer, since it is shared.
 *
 *     const branches = useRecord(() => loadCached(deptDist, { orgId }))
 */
export async function loadCached<Given extends unknown[], Answer>(
  operation: ((...given: Given) => Promise<Answer>) & { path: string },
  ...given: Given
): Promise<Answer> {
  const { kept } = useAnswers()
  const key = JSON.stringify([useUserStore().token, operation.path, given])
  const last = kept.get(key)
  if (last && Date.now() - last.at < freshFor) return last.answer
  const answer = await operation(...given)
  kept.set(key, { at: Date.now(), answer })
  return answer
}
