/*
 * Serves three operation logs through one reader: two answer with its whole result, the third with
 * a single page of it.
 */
import { signedIn } from '@/api/audience'
import { logs, outLogFactory, outLogFranchisees } from '@/api/operationLog'
import { pageOf } from '@server/core/lists'
import { readLog } from '@server/core/operationLog'
import { serve } from '@server/core/serve'

// Each log checks its readers itself.
serve(outLogFactory, signedIn, readLog)
serve(outLogFranchisees, signedIn, readLog)
serve(logs, signedIn, (query, call) => pageOf(readLog(query, call), query))
