import './companies'
import './offlineDetection'
import './salesCustomers'
