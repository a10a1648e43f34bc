/*
 * Turns a stored application for a factory visit into an approval request with one step, decided
 * by the managers of the application's owner.
 */
import type { Stored } from '@server/core/database'
import { members } from '@server/core/people'
import { managersOf } from '@server/marketing/salesOrganisation'
import type { Application } from './kinds'

export const kind = '回司考察申请'

export const pageOfApplication = (id: number) =>
  `/marketing/crm/returnToCompanyInspection/applicationForm/applicationDetail?id=${id}`

/**
 * `customerList` needs at least one entry, since reading the first customer's name would throw on
 * an empty list.
 */
export const requestOf = ({ id, inspectionNo, ownerId, basicInfo }: Stored<Application>) => ({
  title: `${kind}：${inspectionNo} ${basicInfo.customerList[0].customerName}`,
  applicant: members.get(ownerId)!,
  steps: { 经理审批: managersOf(ownerId) },
  data: {},
  appUrl: pageOfApplication(id),
})
