import type { Tone } from '@/runtime/pages'

const usual: [RegExp, Tone][] = [
  [/(驳回|拒绝|失败)$|^(已逾期|已超期|异常完工|超时关闭)$/, 'red'],
  [/^待|(审批|审核|申诉|申请|开票)中$|^(异常完工审批|未绑定)$/, 'amber'],
  [/^已(完成|完工|通过|同意|支付|签收|开票|评价|绑定|使用)$/, 'green'],
  [/^(草稿|未开始|已(取消|关闭|撤回|废弃|作废|结束|过期|失效))$/, 'grey'],
  // A customer's category. Classes such as "A类" are blue.
  [/^场景(客户)?$/, 'teal'],
  [/^(企业|汽贸|政府)(客户)?$/, 'green'],
  [/^(车队(客户)?|代理商?)$/, 'amber'],
  [/^个人(客户)?$/, 'grey'],
]

/** The colour of a tag without one of its own, so that the same word has the same colour everywhere. */
export const usualTone = (text: string): Tone => usual.find(([words]) => words.test(text))?.[1] ?? 'blue'
