/*
 * Tours the incentive pages as the station manager, without any queries.
 */
import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'

export default tour('/serviceStation/evaluateEncourage', cast.stationManager)
