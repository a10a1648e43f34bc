import { photos } from '@/gallery/photos'
import { samples } from '@/gallery/samples'
import UserAvatar from '@/kit/display/UserAvatar.vue'

export default samples(UserAvatar, {
  name: { props: { name: '陈立' } },
  picture: { props: { picture: photos(1)[0].url } },
  'own text': { props: { text: '群' } },
  nobody: {},
})
