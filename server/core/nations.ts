/** Countries with their calling codes, in the order in which the picker shows them. */
const callingCodes = `
  CN 86  HK 852 MO 853 TW 886 JP 81  KR 82  MN 976 SG 65  MY 60  TH 66  VN 84  ID 62  PH 63  KH 855 LA 856
  MM 95  BN 673 IN 91  PK 92  BD 880 LK 94  NP 977 KZ 7   UZ 998 KG 996 TJ 992 TM 993 RU 7   BY 375 UA 380
  GE 995 AZ 994 AM 374 TR 90  IR 98  IQ 964 SA 966 AE 971 QA 974 KW 965 OM 968 BH 973 YE 967 JO 962 LB 961
  IL 972 EG 20  DZ 213 MA 212 TN 216 LY 218 SD 249 ET 251 KE 254 TZ 255 UG 256 RW 250 NG 234 GH 233 CI 225
  SN 221 CM 237 CD 243 AO 244 ZM 260 ZW 263 MZ 258 MG 261 ZA 27  NA 264 BW 267 GB 44  IE 353 FR 33  DE 49
  IT 39  ES 34  PT 351 NL 31  BE 32  LU 352 CH 41  AT 43  SE 46  NO 47  DK 45  FI 358 PL 48  CZ 420 SK 421
  HU 36  RO 40  BG 359 GR 30  RS 381 HR 385 US 1   CA 1   MX 52  PA 507 CU 53  CO 57  VE 58  EC 593 PE 51
  BO 591 CL 56  AR 54  UY 598 PY 595 BR 55  AU 61  NZ 64  PG 675 FJ 679`

const namesIn = (language: string) => new Intl.DisplayNames(language, { type: 'region', style: 'short' })
const [chinese, english] = [namesIn('zh-CN'), namesIn('en')]

export const nations = [...callingCodes.matchAll(/([A-Z]{2}) (\d+)/g)].map(([, country, code]) => ({
  code: `+${code}`,
  name: chinese.of(country)!,
  english: english.of(country)!,
}))
