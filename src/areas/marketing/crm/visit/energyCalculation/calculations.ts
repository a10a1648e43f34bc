/*
 * Describes each calculation by data alone: a flag name, text keys, an icon, a tone and the
 * address of its page. `as const` keeps these strings as literal types, so typed code that reads
 * an entry knows its exact flags and keys, and the list is read-only to it.
 */
import IconStops from '~icons/lucide/battery-charging'
import IconPayback from '~icons/lucide/hand-coins'
import IconTco from '~icons/lucide/scale'
import IconPrediction from '~icons/lucide/zap'

const root = '/marketing/crm/visit/energyCalculation'

/** The four calculations, as the entry page and the history lead to them. */
export const calculations = [
  {
    flag: 'isEcp',
    title: 'energyPrediction',
    hint: 'predictionHint',
    icon: IconPrediction,
    tone: 'violet',
    address: `${root}/prediction`,
  },
  {
    flag: 'isErpp',
    title: 'replenishmentPlanning',
    hint: 'replenishmentHint',
    icon: IconStops,
    tone: 'green',
    address: `${root}/replenishmentPlanning`,
  },
  {
    flag: 'isTco',
    title: 'tcoPrediction',
    hint: 'tcoHint',
    icon: IconTco,
    tone: 'teal',
    address: `${root}/tcoPrediction`,
  },
  {
    flag: 'isBcc',
    title: 'investmentBack',
    hint: 'paybackHint',
    icon: IconPayback,
    tone: 'amber',
    address: `${root}/investmentPayback/index`,
  },
] as const
