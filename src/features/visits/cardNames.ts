import { useVisitMarket } from '@/features/visits/market'
import { useDictionaries } from '@/services/dictionaries'

/** What the cards of listed visits read with. The list asks for it, so that it is there when they are drawn. */
export const useCardNames = () =>
  useDictionaries(useVisitMarket().book.dictionarySource, ['customerType', 'visit_type'])
