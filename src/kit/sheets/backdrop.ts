import type { OverlayProps } from 'vant'

/** For a popup's `overlay-props`. A tap beside it or the back key closes it, but that ground is not read out. */
export const backdrop = {
  className: 'backdrop',
  role: undefined,
  tabindex: undefined,
} as Partial<OverlayProps>
