import './config'
