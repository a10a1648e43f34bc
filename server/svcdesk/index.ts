import './appraisals'
