import { signedIn } from '@/api/audience'
import { uploadUsageEvents } from '@/api/usageEvents'
import { serve } from '@server/core/serve'

/** Usage statistics aren't kept here. */
serve(uploadUsageEvents, signedIn, () => {})
