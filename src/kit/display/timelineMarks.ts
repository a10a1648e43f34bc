import type { Component } from 'vue'
import type { Tone } from '@/runtime/pages'
import IconCheck from '~icons/lucide/check'
import IconClock from '~icons/lucide/clock'
import IconEllipsis from '~icons/lucide/ellipsis'
import IconUndo from '~icons/lucide/undo-2'
import IconX from '~icons/lucide/x'

/** The mark of a timeline's entry: a dot, unless it has an icon. */
export interface Mark {
  icon?: Component
  tone?: Tone
  /** A step that is still to come. */
  future?: boolean
}

/** The states of an approval and of its steps. */
export const auditMarks = {
  pass: { icon: IconCheck, tone: 'green' },
  reject: { icon: IconX, tone: 'red' },
  waiting: { icon: IconClock, tone: 'blue' },
  cancel: { icon: IconUndo, tone: 'amber' },
  'not-audit': { icon: IconEllipsis, future: true },
} satisfies Record<string, Mark>
