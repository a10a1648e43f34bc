import AddUser from '@/areas/pages/task/addUser.vue'
import { samples } from '@/gallery/samples'

const people = [{ id: 1, name: '陈立' }]

export default samples(AddUser, {
  'one person': { call: ['init'] },
  'several people': { props: { isSingle: false }, call: ['init', people] },
})
