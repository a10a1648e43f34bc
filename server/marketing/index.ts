import './companies'
