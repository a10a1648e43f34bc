import './audit'
import './page'
