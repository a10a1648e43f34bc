import './config'
import './leads'
import './materials'
