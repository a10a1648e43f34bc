import { signedIn } from '@/api/audience'
import { uploadUsageEvents } from '@/api/usageEvents'
import { serve } from '@server/core/serve'

/** Nobody looks at statistics here. */
serve(uploadUsageEvents, signedIn, () => {})
