import './shell'
import './workflow'
