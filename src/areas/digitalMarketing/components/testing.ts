import { useUserStore } from '@/store/modules/user'
import type { Actor } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'

/** Signs somebody in whose role in the store fails to load, until `roleComes`. */
export async function signInWithoutRole(actor: Actor) {
  let isBroken = true
  intercept(url => {
    if (isBroken && url.includes('getRoles')) return Response.json({}, { status: 500 })
  })
  await signInAs(actor).catch(() => {})
  return async function roleComes() {
    isBroken = false
    await useUserStore().loadMissing()
  }
}
