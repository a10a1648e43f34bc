import { expect, test } from 'vitest'
import { tenantVisits } from './tenant'

test.each([
  ['summary：A factor：B suggestion：C', ['A', 'B', 'C']],
  ['summary：第一行\n第二行\nfactor：旧\nfactor：新', ['第一行\n第二行', '新', undefined]],
  ['summary: 半角', [undefined, undefined, undefined]],
])('reads the briefing %j', (content, sections) => {
  const keyWords = ['summary', 'factor', 'suggestion']
  expect(keyWords.map(word => tenantVisits.briefingSection!(content, word))).toEqual(sections)
})
