export type DecisionType = 'pass' | 'reject' | 'transfer' | 'countersign'

/** A decision, and the toast that told it. */
export interface Decided {
  type: DecisionType
  comment: string
  text: string
}

/** How a page sets up the form for decisions. */
export interface DecisionOptions {
  hidePass?: boolean
  hideReject?: boolean
  hideTransfer?: boolean
  hideCountersign?: boolean
  /** Offers an option with a reject: the steps that have passed aren't asked again. */
  isClaim?: boolean
  /** A reject ends the approval, whichever step it leads to. */
  isAbandon?: boolean
  /** Runs before a pass is sent. An error stops the pass, and its message is shown. */
  beforeApprove?: () => unknown
}
