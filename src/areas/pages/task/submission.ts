/** How each submission of a task's forms ends. */
export const outcome = { done: '操作成功', failed: '操作失败', leaveAfter: 500 }
