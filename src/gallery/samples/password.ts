import Password from '@/features/account/password.vue'
import { samples } from '@/gallery/samples'

export default samples(Password, { empty: {} })
