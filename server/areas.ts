import './shell'
import './workflow'
import './svcdesk'
