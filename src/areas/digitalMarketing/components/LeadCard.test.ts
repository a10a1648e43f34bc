import { expect, it } from 'vitest'
import { defineComponent, h } from 'vue'
import { mountPage } from '@/testing/page'
import LeadCard from './LeadCard.vue'

const lead = { name: '马建国', phone: '13900000000' }

it('takes the focus only where a tap leads somewhere', async () => {
  const page = await mountPage(
    defineComponent(() => () => [h(LeadCard, { lead }), h(LeadCard, { lead, onTap() {} })]),
  )
  expect(page.findAll('article').map(one => one.attributes('tabindex'))).toEqual([undefined, '0'])
})

it('shows a tag of the user that is a label, too, only once', async () => {
  const page = await mountPage(
    defineComponent(() => () => h(LeadCard, { lead, labels: ['干线物流', '电话', '电话'] })),
  )
  expect(page.texts('.chips .tag')).toEqual(['干线物流', '电话'])
})
