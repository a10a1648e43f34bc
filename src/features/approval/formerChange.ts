import type { Modal } from '@/runtime/feedback'

/** Asked before a change, where the last one came to nothing: what was entered into that needn't be entered again. */
export const resumesFormerChange: Modal = {
  content: '上次提交的变更未通过审批或已撤回，是否在其基础上继续修改？',
  confirmText: '继续修改',
  cancelText: '重新变更',
}
