import type { Plugin } from 'postcss'

const motions = ['translate', 'rotate', 'scale']

/** Writes styles as web views from 92 on know them: `translate: 0 8px` as `transform: translate(0, 8px)`, and so on. */
export const olderPhones: Plugin = {
  postcssPlugin: 'older-phones',
  Declaration(declaration, { list }) {
    const { prop, value, parent } = declaration
    if (value.includes('dvh')) declaration.cloneBefore({ value: value.replaceAll('dvh', 'vh') })
    if (prop === 'transition') declaration.value = value.replace(/\b(translate|rotate|scale)\b/, 'transform')
    if (!motions.includes(prop)) return
    if (parent!.some(other => 'prop' in other && other.prop === 'transform'))
      throw declaration.error('One rule takes one motion: write them all as `transform`.')
    declaration.prop = 'transform'
    if (value !== 'none') declaration.value = `${prop}(${list.space(value).join(', ')})`
  },
}
