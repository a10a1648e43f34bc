import './shell'
