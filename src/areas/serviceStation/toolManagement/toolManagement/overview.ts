import type { Tone } from '@/runtime/pages'

export const monthOverMonthText = (change: number) =>
  change > 0 ? `↑ 较上月 +${change}` : change < 0 ? `↓ 较上月 ${change}` : '较上月持平'

export const warningTone = (count: number): Tone => (count >= 10 ? 'red' : count >= 5 ? 'amber' : 'green')
