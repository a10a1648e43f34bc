import './forms'
import './items'
import './lists'
