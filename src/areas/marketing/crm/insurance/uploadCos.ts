import { getPolicy } from '@/api/common'
import { http, textOf } from '@/device/http'
import { loading } from '@/runtime/feedback'

/** Encodes a key with more characters than `encodeURIComponent` does, but keeps the slashes. */
export const encodeKey = (key: string) =>
  encodeURIComponent(key)
    .replace(/[!'()*]/g, mark => `%${mark.charCodeAt(0).toString(16).toUpperCase()}`)
    .replaceAll('%2F', '/')

/** Stores the first of the files in the object storage. That isn't a server of the company, so it gets no session. */
export const uploadCos = ([file]: File[], send = http) =>
  loading('文件上传中...', async () => {
    const ext = file.name.includes('.') ? file.name.split('.').pop()! : ''
    const { data: policy } = await getPolicy({ ext })
    const bucket = policy.cosHost.includes('//') ? policy.cosHost : `https://${policy.cosHost}`
    const body = new FormData()
    const fields = {
      key: policy.cosKey,
      policy: policy.policy,
      success_action_status: '200',
      'q-sign-algorithm': policy.qSignAlgorithm,
      'q-ak': policy.qAk,
      'q-key-time': policy.qKeyTime,
      'q-signature': policy.qSignature,
      ...(policy.securityToken && { 'x-cos-security-token': policy.securityToken }),
    }
    for (const [name, value] of Object.entries(fields)) body.append(name, value)
    body.append('file', file) // the storage ignores all fields after the file
    const answer = await send(bucket, { method: 'POST', headers: {}, body, timeOut: 180_000 })
    await textOf(answer)
    if (answer.status !== 200 && answer.status !== 204)
      throw new Error(`the storage answered ${answer.status}`)
    return { url: `${bucket}/${encodeKey(policy.cosKey)}`, name: file.name }
  })
