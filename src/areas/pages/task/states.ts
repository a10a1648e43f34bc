import type { Tone } from '@/runtime/pages'

/** What the codes of a task's `status` mean. */
export const taskStates: Record<string, { code: number; name: string; tone: Tone }> = {
  doing: { code: 1, name: '进行中', tone: 'blue' },
  done: { code: 2, name: '已完成', tone: 'green' },
  delay: { code: 3, name: '已逾期', tone: 'red' },
  'delay-done': { code: 4, name: '逾期完成', tone: 'amber' },
  notStart: { code: 5, name: '未开始', tone: 'grey' },
  cancer: { code: 8, name: '已取消', tone: 'grey' },
}

export const stateOf = (status: number) => Object.values(taskStates).find(({ code }) => code === status)

/** Ended in one way or another: such a task can only be opened again. */
export const isClosed = (status?: number) => [2, 4, 8].includes(status!)
