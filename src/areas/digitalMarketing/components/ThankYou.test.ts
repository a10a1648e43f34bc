import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage, testRouter } from '@/testing/page'
import ThankYou from './ThankYou.vue'

test('a guest who opens only the thanks finds the form', async () => {
  const form = '/digitalMarketing/recommend/index'
  await (await mountPage(() => h(ThankYou, { form }))).get('header .left').trigger('click')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe(form)
})
