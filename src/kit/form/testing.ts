import { flushPromises } from '@vue/test-utils'
import { defineComponent } from 'vue'
import { sendings } from '@/request/repeats'
import { mountPage } from '@/testing/page'
import { useSubmit } from './useSubmit'

/** A page that is sending until `end`. The next one that a test mounts takes its place, as after a step back. */
export async function sendFromAnotherPage() {
  sendings.clear() // former tests may have left what never ends
  let answer!: (lost?: Promise<never>) => void
  const task = new Promise<void>(resolve => (answer = resolve))
  await mountPage(
    defineComponent(() => {
      void useSubmit().submit({ send: () => task })
      return () => null
    }),
  )
  return {
    end: () => (answer(), flushPromises()),
    lose: () => (answer(Promise.reject({})), flushPromises()),
  }
}
