import { range } from 'es-toolkit'

/** The latest first. */
export const yearOptions = (thisYear: number) => range(Math.max(2026, thisYear), 2023, -1)

/** Stations with the same total keep their order. */
export const ranked = <Station extends { totalScore?: number }>(stations: Station[]) =>
  stations
    .toSorted((a, b) => (b.totalScore ?? 0) - (a.totalScore ?? 0))
    .map((station, index) => ({ ...station, rank: index + 1 }))
