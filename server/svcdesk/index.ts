import './appraisals'
import './feedback'
import './exclusive'
