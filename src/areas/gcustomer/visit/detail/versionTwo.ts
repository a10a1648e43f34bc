import { omit } from 'es-toolkit'
import { versionTwo as atHome } from '@/features/visits/earlier/versionTwo'
import { cards } from '@/features/visits/forms'
import { briefTalk } from '@/features/visits/talks'
import type { VisitForm } from '@/features/visits/useVisitRun'
import { locateAnywhere } from '@/services/worldAddress'

/** The form of visits at home, without the truck kind, and with the goals in the purpose card. */
export const versionTwo: VisitForm = {
  ...atHome,
  cards: {
    ...omit(atHome.cards, ['truckKind']),
    commonModule: { ...cards.commonModule, props: () => ({ basicsOnly: true }) },
    visitPurpose: { view: cards.visitPurpose.view, props: () => ({ talk: briefTalk }) },
  },
  position: { ...atHome.position, source: locateAnywhere },
}
