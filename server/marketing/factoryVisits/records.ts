/*
 * Stores the applications for factory visits, seeded from the demo data, and adds them to
 * `seedsWithRequests`.
 */
import { seedsWithRequests } from '@server/core/approvals'
import { collection } from '@server/core/database'
import { demoApplications } from './demo'
import type { Application } from './kinds'

export const applications = collection<Application>('factoryVisits', demoApplications)
seedsWithRequests.push(applications)
