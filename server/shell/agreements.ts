/*
 * Serves the user agreement and the privacy policy as web pages, one route for each entry of the
 * table, with the sections in their written order.
 */
import { html, htmlPage } from '@server/core/html'
import { route } from '@server/core/serve'

interface Agreement {
  title: string
  sections: [heading: string, text: string][]
}

/**
 * Each key becomes part of a public path, so renaming one breaks links to its page: user is served
 * at share/web/agreement/user.html.
 */
const agreements: Record<string, Agreement> = {
  user: {
    title: '用户协议',
    sections: [
      [
        '一、服务内容',
        'Korvel卡车商家版为经销商、服务站及其员工提供客户管理、拜访、服务工单、配件与审批等功能。本页为演示内容，不构成正式协议。',
      ],
      [
        '二、账号',
        '账号由您所在的公司开通，仅限本人使用。请妥善保管密码和验证码；离职或调岗后，公司可以停用您的账号。',
      ],
      [
        '三、使用规范',
        '请如实填写客户、拜访和工单信息，不上传违法或侵犯他人权益的内容，不将业务数据用于工作以外的用途。',
      ],
      ['四、服务变更', '我们可能更新功能或进行维护，并尽量提前在应用内告知。'],
      ['五、联系我们', '如有疑问，请在“我的”中点击“客服与帮助”。'],
    ],
  },
  privacy_shop: {
    title: '隐私政策',
    sections: [
      [
        '一、我们收集的信息',
        '登录时使用您的手机号；签到、拜访和救援时使用您的位置；上传照片或录音时使用相机、相册和麦克风。本页为演示内容，不构成正式政策。',
      ],
      [
        '二、信息的用途',
        '这些信息只用于完成您发起的业务，以及保障账号安全。您可以拒绝授权，不影响其他功能。',
      ],
      ['三、共享与存储', '业务数据由您所在的公司管理。未经您同意，我们不会向无关的第三方提供您的个人信息。'],
      [
        '四、您的权利',
        '您可以在应用内查看和更正个人信息、修改密码、申请注销账号，也可以在系统设置中收回权限。',
      ],
      ['五、联系我们', '对个人信息的处理有疑问时，请在“我的”中点击“客服与帮助”。'],
    ],
  },
}

for (const [name, { title, sections }] of Object.entries(agreements)) {
  // The body is built once, when the module loads, and shared by all requests for the page.
  const body = sections.map(
    ([heading, text]) =>
      html`<h2>${heading}</h2>
        <p>${text}</p>`,
  )
  route('get', `share/web/agreement/${name}.html`, http => http.html(htmlPage(title, body)))
}
