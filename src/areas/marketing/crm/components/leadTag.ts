/*
 * Makes a lead's tag from its status: the server's name for it, and a tone by code, grey for codes
 * not listed.
 */
import type { RegionalLead } from '@/api/marketing/regionalLeadPool'
import type { Tone } from '@/runtime/pages'

const tones: Record<number, Tone> = { 10: 'amber', 20: 'blue', 30: 'green', 50: 'green' }

export const leadTag = ({ clueStatus, clueStatusName }: RegionalLead) => ({
  text: clueStatusName,
  tone: tones[clueStatus] ?? 'grey',
})
