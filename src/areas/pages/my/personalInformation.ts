/**
 * Holds the texts for the lists of collected and shared personal information. The kinds are
 * grouped under titles, and the val of a kind is the key under which infoDetail keeps its details,
 * so a list can lead from one to the other. The third parties stand alone and have no such key.
 */
interface Kind {
  text: string
  /**
   * Must have an entry in infoDetail. The compiler doesn't notice a missing one, since a
   * Record<string, Details> accepts any string as a key.
   */
  val: string
}

/** The kinds of personal information that the app collects. */
export const kinds: { title: string; arr: Kind[] }[] = [
  {
    title: '个人资料',
    arr: [
      { text: '手机号', val: 'info1' },
      { text: '基础信息', val: 'info2' },
      { text: '实名信息', val: 'info3' },
      { text: '地址', val: 'info4' },
    ],
  },
  {
    title: '使用过程信息',
    arr: [
      { text: '银行卡与交易', val: 'info5' },
      { text: '位置信息', val: 'info6' },
      { text: '绑定车辆信息', val: 'info7' },
    ],
  },
  {
    title: '设备信息',
    arr: [
      { text: 'IDFA', val: 'info8' },
      { text: '操作系统', val: 'info9' },
      { text: '屏幕分辨率', val: 'info10' },
      { text: '语言', val: 'info11' },
      { text: '地区', val: 'info12' },
      { text: 'APP版本', val: 'info13' },
    ],
  },
]

/**
 * What is shown for one kind: a heading for the labels, one for the texts, and the rows below
 * them.
 */
interface Details {
  labelTitle: string
  textTitle: string
  /** The collected information, with its purposes. */
  arr: { label: string; text: string }[]
}

/**
 * Adds the two headings that all kinds share, so that a call gives just its rows as pairs. The
 * three pairs of info2, for example, become an arr of three objects with label and text, in the
 * same order.
 */
const details = (...rows: [label: string, text: string][]): Details => ({
  labelTitle: '收集的信息',
  textTitle: '使用目的',
  arr: rows.map(([label, text]) => ({ label, text })),
})

/** The details of each kind, by its `val`. */
export const infoDetail: Record<string, Details> = {
  info1: details(
    ['登录手机号', '登录、找回密码，以及接收验证码和业务通知'],
    ['国家/地区代码', '向正确的号码发送验证码'],
  ),
  info2: details(
    ['姓名', '让同事和客户知道是谁在处理业务'],
    ['头像', '在聊天和个人中心展示'],
    ['所属公司与岗位', '按岗位提供功能和数据权限'],
  ),
  info3: details(['姓名与证件号码', '签订合同、开具凭证时核实身份']),
  info4: details(['收货地址', '寄送配件、工具和票据'], ['常驻地区', '分配所在区域的客户和线索']),
  info5: details(['收款账户', '结算服务费用和奖励'], ['交易记录', '查询订单、对账和开具发票']),
  info6: details(
    ['精确位置', '拜访签到、救援导航，以及为照片添加地点水印'],
    ['后台位置', '在您开启位置上报后，记录工作行程'],
  ),
  info7: details(['车架号与车牌号', '查询车辆档案、保养和维修记录'], ['车辆位置', '为故障车辆安排救援']),
  info8: details(['广告标识符', '统计应用的安装来源，不用于投放广告']),
  info9: details(['操作系统及版本', '适配您的手机，排查故障']),
  info10: details(['屏幕分辨率', '按屏幕大小显示页面和图片']),
  info11: details(['系统语言', '首次打开时选择界面语言']),
  info12: details(['地区设置', '按当地习惯显示日期和数字']),
  info13: details(['APP版本', '检查更新，排查特定版本的故障']),
}

/** With whom the app shares information. */
export const thirdParties = [
  { name: '地图服务', purpose: '显示地图、换算地址、规划路线', information: '位置信息、设备型号' },
  { name: '即时通讯服务', purpose: '收发聊天消息', information: '账号标识、聊天内容' },
  { name: '消息推送服务', purpose: '推送待办和业务通知', information: '设备标识、通知内容' },
  { name: '对象存储服务', purpose: '保存照片、录音和附件', information: '您上传的文件' },
  { name: '运营商认证服务', purpose: '本机号码一键登录', information: '手机号、网络信息' },
  { name: '微信', purpose: '微信登录、分享和小程序', information: '微信账号标识、分享的内容' },
  { name: 'Apple', purpose: '通过 Apple 登录', information: 'Apple 账号标识、姓名' },
]
