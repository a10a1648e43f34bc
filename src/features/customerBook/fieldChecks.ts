import { isOtherScene } from '@/api/customerBook'
import { isMobileNumber } from '@/utils/phoneNumbers'
import type { CustomerForm } from './customerForm'
import type { FieldCheck, FieldName } from './market'

// Checks that the markets use for the fields above the tabs.

/** Returns a check that applies only while the server requires the field. */
export const whenRequired = <Form>(
  field: FieldName,
  fails: FieldCheck<Form>['fails'],
  text: string,
  categories?: string[],
): FieldCheck<Form> => ({ field, fails, text, categories, ifRequired: true })

type Checks = FieldCheck<CustomerForm>[]

/** In China, people are identified by their phone number, and companies by their entry in the directory. */
export const identityChecks = (people: string[], companies: string[]): Checks => [
  whenRequired('phone', form => !form.phone, '请输入手机号', people),
  {
    field: 'phone',
    categories: people,
    fails: form => !isMobileNumber(form.phone),
    text: '请输入正确的手机号',
  },
  whenRequired('companyName', form => !form.query.invoiceName, '请选择公司名称', companies),
  {
    ...whenRequired('companyName', form => !form.query.eid, '请在公司列表中选择公司名称', companies),
    afterwards: form => (form.query.invoiceName = ''),
  },
]

/** The scene type "other" needs a name. */
export const sceneNameChecks = (categories: string[]): Checks => [
  whenRequired(
    'sceneType',
    form => isOtherScene(form.sceneType) && !form.sceneName,
    '请输入场景名称',
    categories,
  ),
  whenRequired(
    'sceneType',
    form => isOtherScene(form.sceneType) && !/^.{2,4}$/u.test(form.sceneName),
    '场景名称需要2-4个中文',
    categories,
  ),
]

/** Returns whether a field is fixed: a stored company keeps its name and its licence address. */
export const isFixedFor = (companies: string[], { params, customerCate }: CustomerForm, field: FieldName) =>
  params.pageType === 'edit' &&
  [customerCate, params.detailsCustomerCate].every(one => companies.includes(one)) &&
  ['companyName', 'region', 'address'].includes(field)
