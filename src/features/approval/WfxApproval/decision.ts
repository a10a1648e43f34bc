export type DecisionType = 'pass' | 'reject' | 'transfer' | 'countersign'

/** What has been decided, and the text that said so. */
export interface Decided {
  type: DecisionType
  comment: string
  text: string
}

/** What a page settles about the form that decides. */
export interface DecisionOptions {
  hidePass?: boolean
  hideReject?: boolean
  hideTransfer?: boolean
  hideCountersign?: boolean
  /** A reject may skip the steps that have passed. */
  isClaim?: boolean
  isAbandon?: boolean
  /** Runs before a pass is sent. It refuses by failing; the user reads the error's message. */
  beforeApprove?: () => unknown
}
