import './materials'
import './tasks'
