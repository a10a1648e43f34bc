import Password from '@/components/login/password.vue'
import { samples } from '@/gallery/samples'

export default samples(Password, { empty: {} })
