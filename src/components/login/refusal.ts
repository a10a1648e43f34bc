import type { OrgRecord } from '@/api/login'

const texts = {
  valid: '该账号已被禁用,请联系管理员',
  workStatus: '您现已离职该公司,暂不允许操作此公司数据!',
}

/** Why the user can't work in an organisation; "" when it is open to them. */
export const refusalOf = ({ valid, workStatus }: OrgRecord, { valid: disabled, workStatus: left } = texts) =>
  valid === false ? disabled : workStatus === false ? left : ''
