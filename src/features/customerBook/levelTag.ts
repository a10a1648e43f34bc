import type { CustomerListItem } from '@/api/customerBook'

/** From the highest level to the lowest. */
const tones = ['red', 'amber', 'teal', 'violet'] as const

/** Returns the tag of a customer's level, whose text comes from the server. */
export const levelTag = ({ level, levelName }: Pick<CustomerListItem, 'level' | 'levelName'>) => ({
  text: levelName,
  tone: tones[Number(level) - 1],
})
