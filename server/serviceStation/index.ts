import './materials'
