// `MapView` loads this module with the first map, since the map library is large.
import 'leaflet/dist/leaflet.css'
import {
  divIcon,
  latLngBounds,
  layerGroup,
  map as leafletMap,
  marker,
  polyline,
  tileLayer,
  type LatLng,
  type LatLngBounds,
} from 'leaflet'
import { MAP_TILES } from '@/config'
import type { Point } from '@/device/location'
import { clustersOf } from './clusters'

/** A place on the map, with its name below. */
export interface Place extends Point {
  id: string | number
  name?: string
  /** One character for its kind: 起, 终, 站. Otherwise a dot. */
  sign?: string
  tone?: 'blue' | 'green' | 'amber' | 'violet' | 'red' | 'teal'
}

export interface Line {
  points: readonly Point[]
  color?: string
  width?: number
  dashed?: boolean
}

export interface Region {
  center: Point
  southWest: Point
  northEast: Point
  zoom: number
}

interface Marks {
  places: readonly Place[]
  chosen?: Place['id']
  phone?: Point
  clusters?: boolean
}

const at = ({ latitude, longitude }: Point): [number, number] => [latitude, longitude]
const pointOf = ({ lat, lng }: LatLng): Point => ({ latitude: lat, longitude: lng })

const closestZoom = 18
/** The smallest distance between marks, in pixels. */
const clusterSize = 44

/** Names are set as text, so that no HTML in them takes effect. */
function mark(point: Point, { kind = '', sign = '', name = '', tone = 'van-text-color-2' }) {
  const dot = Object.assign(document.createElement('b'), { textContent: sign })
  dot.style.background = `var(--${tone})`
  const html = document.createElement('div')
  html.style.display = 'contents'
  html.append(dot, Object.assign(document.createElement('span'), { textContent: name }))
  const icon = divIcon({ className: `map-mark ${kind}`, html, iconSize: [40, 40] })
  const interactive = kind !== 'phone'
  return marker(at(point), { icon, title: name, interactive, keyboard: interactive })
}

export type MapCanvas = ReturnType<typeof createMap>

/** Draws a map into the box. `moved` tells the visible part at the start and after each move or zoom. */
export function createMap(
  box: HTMLElement,
  on: { tapPlace: (id: Place['id']) => void; moved: (region: Region, isByUser: boolean) => void },
) {
  const centred = 'center' as const // zooming keeps the middle of the map
  const map = leafletMap(box, {
    touchZoom: centred,
    scrollWheelZoom: centred,
    doubleClickZoom: centred,
    zoomControl: false,
    attributionControl: false,
    fadeAnimation: false,
    zoomSnap: 0.5,
    minZoom: 3,
    maxZoom: closestZoom,
  })
  const ground = MAP_TILES ? tileLayer(MAP_TILES, { minNativeZoom: 4 }).addTo(map) : undefined
  const lineLayer = layerGroup().addTo(map)
  const markLayer = layerGroup().addTo(map)
  const resizing = new ResizeObserver(() => map.invalidateSize())
  resizing.observe(box)

  /** Whether the user has moved the map. It may go on moving after his finger has left. */
  let isByUser = false
  map.on('dragstart', () => (isByUser = true))
  map.on('moveend', () => {
    const bounds = map.getBounds()
    const corners = { southWest: pointOf(bounds.getSouthWest()), northEast: pointOf(bounds.getNorthEast()) }
    on.moved({ center: pointOf(map.getCenter()), zoom: map.getZoom(), ...corners }, isByUser)
    isByUser = false
  })

  const fit = (points: readonly Point[], maxZoom = 16) =>
    map.fitBounds(latLngBounds(points.map(at)), { padding: [56, 36], maxZoom, animate: false })

  function groupsOf({ places, clusters }: Marks) {
    if (!clusters || map.getZoom() >= closestZoom) return places.map(place => [place])
    return clustersOf(places, place => map.project(at(place)), clusterSize)
  }

  function markOf(group: Place[], chosen?: Place['id']) {
    const [place] = group
    if (group.length === 1) {
      const tone = place.id === chosen ? 'red' : place.tone
      return mark(place, { ...place, tone }).on('click', () => on.tapPlace(place.id))
    }
    const cluster = mark(place, { kind: 'cluster', sign: String(group.length), tone: 'blue' })
    return cluster.on('click', () => fit(group, closestZoom))
  }

  let shown: Marks = { places: [] }
  /** With `clusters`, only places in and around the visible part have marks, since there may be thousands. */
  let around: LatLngBounds | undefined
  function drawPlaces(marks: Marks) {
    shown = marks
    around = map.getBounds().pad(1)
    markLayer.clearLayers()
    if (marks.phone) mark(marks.phone, { kind: 'phone', tone: 'blue' }).addTo(markLayer)
    for (const group of groupsOf(marks))
      if (!marks.clusters || around.contains(at(group[0]))) markOf(group, marks.chosen).addTo(markLayer)
  }
  const drawAgain = () => shown.clusters && drawPlaces(shown)
  map.on('zoomend', drawAgain)
  map.on('moveend', () => around?.contains(map.getBounds()) || drawAgain())

  return {
    fit,
    drawPlaces,
    /** Without a zoom, the map glides there. */
    lookAt: (center: Point, zoom?: number) =>
      zoom ? map.setView(at(center), zoom, { animate: false }) : map.panTo(at(center)),
    drawLines(lines: readonly Line[]) {
      lineLayer.clearLayers()
      for (const { points, color = '#2972ff', width = 6, dashed } of lines) {
        const dashArray = dashed ? `${width} ${2 * width}` : undefined
        lineLayer.addLayer(polyline(points.map(at), { color, weight: width, dashArray, interactive: false }))
      }
    },
    /** Resolves when the background has loaded. A picture that fails counts as loaded. */
    groundLoaded: () => ground?.isLoading() && new Promise(resolve => ground.once('load', resolve)),
    remove() {
      resizing.disconnect()
      map.remove()
    },
  }
}
