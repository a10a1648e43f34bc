/*
 * Serves provinces, cities and counties as text and value pairs from one region tree, to whoever
 * is signed in.
 */
import { signedIn } from '@/api/audience'
import { getAllCity, getAllCounty, getAllProvince } from '@/api/serviceStation/regions'
import { loadRegions, type Region } from '@/utils/regions'
import { serve } from '@server/core/serve'

const entries = (regions: Region[] = []) => regions.map(({ code, name }) => ({ text: name, value: code }))
/**
 * An unknown code, or a region without children, gives an empty list.
 */
const within = (regions: Region[], code: string) => entries(regions.find(one => one.code === code)?.childs)

serve(getAllProvince, signedIn, async () => entries(await loadRegions()))
serve(getAllCity, signedIn, async ({ code }) => within(await loadRegions(), code))
// Only the city's code arrives, so the cities of all provinces are searched.
serve(getAllCounty, signedIn, async ({ code }) =>
  within(
    (await loadRegions()).flatMap(province => province.childs ?? []),
    code,
  ),
)
