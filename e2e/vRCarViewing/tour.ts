/*
 * Has the tour reach the details page by tapping a model in the list, not by opening it with a
 * query.
 */
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/vRCarViewing', cast.salesperson, {
  details: {
    async via(phone) {
      await phone.open('/marketing/crm/vRCarViewing/list')
      await phone.tap('KT8 换电牵引车')
    },
  },
})
