import type { Context } from 'hono'

/** What somebody meets who reads no Chinese: the refusals of the sign-in, and a truck's acceptance abroad. */
const english: Record<string, string> = {
  请输入正确的手机号: 'Enter a valid phone number',
  '获取验证码过于频繁，请稍后再试': 'You have asked for too many codes. Please try again later.',
  验证码错误或已过期: 'The code is wrong or has expired',
  '滑块验证未通过，请重试': 'The piece does not fit the gap. Please try again.',
  手机号或密码错误: 'The phone number or the password is wrong',
  '错误次数过多，请10分钟后再试': 'Too many wrong tries. Please try again in 10 minutes.',
  '该手机号尚未开通，请联系管理员': 'This number has no account. Please contact your administrator.',
  '登录已过期，请重新登录': 'This took too long. Please sign in again.',
  '登录已失效，请重新登录': 'Your session has ended. Please sign in again.',

  待出厂验收: 'To accept at factory',
  出厂验收中: 'In factory acceptance',
  待收车验收: 'To accept on delivery',
  收车验收中: 'In delivery acceptance',
  已完成: 'Completed',
  已取消: 'Cancelled',
  整机: 'Complete machine',
  '驾驶室内无工业垃圾、损坏、缺陷': 'There is no industrial waste, damage, or defects in the cab.',
  '驾驶室各仪表工作可靠,各操作装置能正常操作':
    "The instruments in the driver's cab work reliably, and all operating devices can operate normally",
  '灯光/仪表/控制': 'Lighting, Instrumentation and Control',
  '所有灯具齐全，转向灯、远近光灯、雾灯与倒车灯工作正常':
    'All lights are there, and the turn signals, high and low beams, fog lights and reversing lights work',
  底盘: 'Chassis',
  '管路无渗漏，轮胎气压正常，紧固件无松动':
    'No pipe leaks, the tyre pressure is right, and no fastener is loose',
  整车照片: 'The whole truck',
  其他照片: 'Other photos',
}

/** Puts a text into the caller's language. */
export const translated = ({ req }: Context, text: string) =>
  req.header('Accept-Language')?.startsWith('en') ? (english[text] ?? text) : text
