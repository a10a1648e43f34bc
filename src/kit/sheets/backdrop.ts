import type { OverlayProps } from 'vant'

/** The `overlay-props` of a popup that closes by a tap beside it. Screen readers don't announce the shade. */
export const backdrop = {
  className: 'backdrop',
  role: undefined,
  tabindex: undefined,
} as Partial<OverlayProps>
