import 'leaflet/dist/leaflet.css'

/** The map library. It is large, so `MapView` loads it when a map first shows. */
export { divIcon, map, marker, tileLayer } from 'leaflet'
