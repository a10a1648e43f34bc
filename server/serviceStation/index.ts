import './invoices'
import './materials'
import './serviceOrders'
import './tasks'
