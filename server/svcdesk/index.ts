import './appraisals'
import './feedback'
