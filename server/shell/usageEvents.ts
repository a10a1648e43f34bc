import { uploadUsageEvents } from '@/api/usageEvents'
import { serve } from '../core/serve'

/** Nobody looks at statistics here. */
serve(uploadUsageEvents)(() => {})
