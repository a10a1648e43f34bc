import { MALL_URL } from '.'

const files = `${MALL_URL}share/web/company/`

/** The maker's legal and contact facts, as the page about it shows them. */
export const company = {
  businessLicence: { value: '91310000MA1KRV2X6T', address: `${files}licence.svg` },
  telecomLicence: { value: '沪B2-20260118', address: `${files}telecom` },
  websiteFiling: { value: '沪ICP备2026001288号', address: `${files}filing` },
  appFiling: { value: '沪ICP备2026001288号-3A', address: `${files}filing` },
  website: { value: 'www.korvel.example', address: `${files}website` },
  email: 'service@korvel.example',
  hotline: '400-000-0188',
  reportHotline: '400-000-0199',
  reportEmail: 'report@korvel.example',
}

/** Whom salespeople call when the app couldn't record the time of a visit. */
export const itContact = { name: '信息部值班', phone: '400-000-0166' }
