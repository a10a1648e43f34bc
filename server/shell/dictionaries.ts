/*
 * Answers the app's dictionary lookups from two sources, the station dictionaries and the DMS
 * ones, and serves the list of nations. Operations that differ only in name share one handler.
 * Where entries are listed by dicType or dictCode alone, an unknown type gives an empty list; a
 * single entry that is unknown is refused with 404.
 */
import { anybody, signedIn } from '@/api/audience'
import * as api from '@/api/dictionary'
import { getListByDictCode } from '@/api/login'
import { dmsDictionaries, stationDictionaries } from '@server/core/dictionaries'
import { translated } from '@server/core/english'
import { nations } from '@server/core/nations'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'

// dicValue stands in as the description; an entry's own dicDesc, spread after it, wins.
for (const operation of [api.getDictionary, api.newGetDictionary, api.getAppDictionary])
  serve(operation, signedIn, ({ dicType }) =>
    (stationDictionaries.get(dicType) ?? []).map(entry => ({ dicDesc: entry.dicValue, ...entry })),
  )

for (const operation of [api.getParentDictionary, api.dictionaryParent])
  serve(operation, signedIn, ({ dicType, dicCode }) => stationDictionaries.childrenOf(dicType, dicCode))

serve(api.getDictionaryCode, signedIn, ({ dicType, dicCode }) => {
  const entry = stationDictionaries.entryOf(dicType, dicCode)
  refuseUnless(entry, '字典项不存在', 404)
  return entry
})

const dmsEntries = (type: string): api.DmsDictEntry[] =>
  (dmsDictionaries.get(type) ?? []).map(({ id, parentId, dicCode, dicValue, dicDesc, remark }) => ({
    id,
    parentId,
    dictValue: String(dicCode),
    dictName: dicValue,
    dictDesc: dicDesc,
    remark,
  }))

serve(api.getDictList, signedIn, ({ dictCode }) => dmsEntries(dictCode))
// A list such as a,b gives an object with the keys a and b; spaces would become part of a key.
serve(api.queryDictList, signedIn, ({ dictCodeList }) =>
  Object.fromEntries(dictCodeList.split(',').map(type => [type, dmsEntries(type)])),
)

// The requested code is ignored: the answer is the nations, whatever it says.
serve(getListByDictCode, anybody, (_, { http }) => ({
  data: nations.map(({ code, name }) => ({ dictValue: code, dictLabel: translated(http, name) })),
}))
