import type { OverlayProps } from 'vant'

/** For a popup's `overlay-props`. A tap beside the popup closes it, but that ground is no button to be read out. */
export const backdrop = { role: undefined, tabindex: undefined } as Partial<OverlayProps>
