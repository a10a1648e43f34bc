import './companies'
import './offlineDetection'
import './salesCustomers'
import './visitLabels'
