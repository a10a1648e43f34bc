import './materials'
import './serviceOrders'
import './tasks'
