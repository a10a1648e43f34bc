import './todos'
import './wallet'
