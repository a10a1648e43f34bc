import { flushPromises } from '@vue/test-utils'
import { defineComponent } from 'vue'
import { sendings } from '@/request/repeats'
import { mountPage } from '@/testing/page'
import { useSubmit } from './useSubmit'

/** Mounts a page that is sending until `end` or `lose` is called. The next mounted page takes its place. */
export async function sendFromAnotherPage() {
  sendings.clear() // of former tests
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
