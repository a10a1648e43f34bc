import type { QuestionRecord, QuestionType } from '@/api/marketing/qa'

/** The first tabs, as many as fit on one line. */
export function getMiniTypeList(cateList: QuestionType[]) {
  const [, second = '', third = ''] = cateList.map(one => one.name)
  if (second.length > 11) return cateList.slice(0, 1)
  return cateList.slice(0, second.length + third.length <= 7 ? 3 : 2)
}

/** The questions by type, in the order in which the types first occur. */
function grouped(questions: QuestionRecord[], id: 'typeId' | 'sonTypeId', name: 'typeName' | 'sonTypeName') {
  return [...new Set(questions.map(one => one[id] || 0))].map(key => {
    const members = questions.filter(one => (one[id] || 0) === key)
    return { key, title: key ? (members[0][name] ?? '').split('_')[0] : '', questions: members }
  })
}

export const questionGroupList = (questions: QuestionRecord[]) =>
  grouped(questions, 'typeId', 'typeName').map(type => ({
    ...type,
    subTypes: grouped(type.questions, 'sonTypeId', 'sonTypeName'),
  }))
