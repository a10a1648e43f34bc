import { expect, it } from 'vitest'
import { defineComponent, h } from 'vue'
import { mountPage } from '@/testing/page'
import LeadCard from './LeadCard.vue'

it('shows a tag of the user that is a label, too, only once', async () => {
  const lead = { name: '马建国', phone: '13900000000' }
  const page = await mountPage(
    defineComponent(() => () => h(LeadCard, { lead, labels: ['干线物流', '电话', '电话'] })),
  )
  expect(page.findAll('.chips .tag').map(one => one.text())).toEqual(['干线物流', '电话'])
})
