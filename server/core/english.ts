import type { Context } from 'hono'
import en from '@/locale/en'
import energyEn from '@/locale/sceneEnergy/en'
import energyZh from '@/locale/sceneEnergy/zh-Hans'
import zh from '@/locale/zh-Hans'
import { nations } from './nations'
import { statusChanged } from './refusal'

/** Translations by their Chinese texts. */
const paired = <Key extends string>(texts: Record<Key, string>, translations: Record<Key, string>) =>
  Object.fromEntries(Object.keys(texts).map(key => [texts[key as Key], translations[key as Key]]))

/** The back-end's messages in English, for pages that have an English version. Many are the pages' own texts. */
const english: Record<string, string> = {
  ...paired(energyZh, energyEn),
  ...paired(zh.acceptanceOrder, en.acceptanceOrder),
  ...paired(zh.bootOrder, en.bootOrder),
  ...Object.fromEntries(nations.map(({ name, english }) => [name, english])),

  '服务器开小差了，请稍后再试': 'The server has a problem. Please try again later.',
  您没有该操作的权限: 'You may not do this',
  请输入正确的手机号: 'Enter a valid phone number',
  '获取验证码过于频繁，请稍后再试': 'You have asked for too many codes. Please try again later.',
  验证码错误或已过期: 'The code is wrong or has expired',
  '滑块验证未通过，请重试': 'The piece does not fit the gap. Please try again.',
  手机号或密码错误: 'The phone number or the password is wrong',
  '错误次数过多，请10分钟后再试': 'Too many wrong tries. Please try again in 10 minutes.',
  '该手机号尚未开通，请联系管理员': 'This number has no account. Please contact your administrator.',
  '登录已过期，请重新登录': 'This took too long. Please sign in again.',
  '登录已失效，请重新登录': 'Your session has ended. Please sign in again.',
  'Apple 登录验证失败，请重试': 'Signing in with Apple has failed. Please try again.',
  '授权已失效，请重新授权': 'Your consent could not be checked. Please give it again.',
  '授权已过期，请重新授权': 'This took too long. Please give your consent again.',
  '授权已失效，请重新登录': 'This took too long. Please sign in again.',
  您不属于该公司: 'You do not belong to this company',
  '二维码已失效，请刷新后重试': 'The code has expired. Please refresh it and scan again.',
  您已授权该设备登录: 'You have signed that device in',
  请输入正确的电话号码: 'Enter a valid phone number',
  不支持该文件类型: 'Files of this type cannot be uploaded',
  '文件未上传成功，请删除后重新上传': 'A file did not arrive. Please delete it and add it again.',
  [statusChanged]: 'This has changed meanwhile. Please check it first.',
  会话不存在: 'This chat does not exist',
  不能回复系统通知: 'System messages cannot be answered',

  '该账号已被禁用,请联系管理员': en.login.valid,
  '您现已离职该公司,暂不允许操作此公司数据!': en.login.workStatus,

  验收单不存在: 'This receipt does not exist',
  交机单不存在: 'This handover order does not exist',
  该验收单当前不能验收: 'This truck cannot be inspected now: a colleague may have finished it',
  该验收单不能取消: 'This receipt can no longer be cancelled',
  该交机单已提交: 'This handover order has been submitted already',
  开机日期不能晚于今天: 'The start-up date must not be after today',
  '已有同名工况，请换一个名称': 'You have a route condition of this name already. Please choose another one.',
  '请填写客户名称、出发地和目的地': 'The name needs a customer, a start and a destination',
  工况不存在: 'This route condition does not exist, or has been deleted',
  只能修改自己创建的工况: 'You can only change your own route conditions',
  '工况所在国家没有该车型，请重新选择':
    'This truck is not offered in the country of the route. Please choose another one.',
  文件中没有可读取的轨迹: 'This file holds no track that can be read',
  '路线文件不存在，请重新上传': 'The route file is gone. Please upload it again.',
  请填写风速和风向: 'Enter the wind speed, which is 0 at least, and its direction',
  '指定补能点超出了路线，去程全长': 'A charging point lies beyond the end of the outbound trip, at ',
  请先完成补能规划: 'Please complete the charging plan first',
  还没有计算结果: 'There is no result yet',
  拉美大区: 'Latin America',
  中亚大区: 'Central Asia',
  东南亚大区: 'South-East Asia',
  待出厂验收: 'Factory: open',
  出厂验收中: 'Factory: begun',
  待收车验收: 'Delivery: open',
  收车验收中: 'Delivery: begun',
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
