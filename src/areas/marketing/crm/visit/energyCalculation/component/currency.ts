import type { Currency } from '@/api/marketing/energyCalculation'

const defaultCurrency: Currency = { symbol: '$', currenciesName: 'USD' }

export const symbolNameOf = ({ symbol, currenciesName }: Currency) =>
  currenciesName ? `${symbol} - ${currenciesName}` : ''

/** The currency of a stored calculation, which may name none. */
export const currencyOf = (record?: Partial<Currency>): Currency => ({
  symbol: record?.symbol || defaultCurrency.symbol,
  currenciesName: record?.currenciesName || defaultCurrency.currenciesName,
})
