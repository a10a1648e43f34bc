import { SERVER_URL } from '@/config'

export const vrModels = [
  ['KT8 换电牵引车', 'KT8-282', 'blue'],
  ['KT6 长续航快运牵引车', 'KT6-600', 'teal'],
  ['KH9 氢燃料牵引车', 'KH9-110', 'green'],
  ['KT6 平顶纯电牵引车', 'KT6-423F', 'amber'],
  ['KT6 高顶纯电牵引车', 'KT6-423H', 'violet'],
].map(([title, code, tone]) => ({
  title,
  tone,
  vrUrl: new URL(`${SERVER_URL}vr/${code}`, location.href).href,
}))
