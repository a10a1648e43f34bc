import './companies'
import './offlineDetection'
