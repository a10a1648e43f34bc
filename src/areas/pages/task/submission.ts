/** How the forms of a task end. */
export const outcome = { done: '操作成功', failed: '操作失败', leaveAfter: 500 }
