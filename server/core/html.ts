import { html, raw } from 'hono/html'

export { html }

/** The app's look for plain elements. A form, a question and an article are cards. */
const styles = `
  * { box-sizing: border-box }
  body { max-width: 640px; margin: 0 auto; padding: 20px 14px 48px; background: #f5f6fa; color: #111e36;
    font: 15px/1.7 'PingFang SC', 'Noto Sans CJK SC', system-ui, sans-serif; overflow-wrap: anywhere }
  h1 { margin: 0 0 14px; font-size: 22px }
  h2 { margin: 24px 0 4px; font-size: 17px }
  p { margin: 0 0 12px }
  small { color: #5a606d }
  a { color: #1c62ec }
  img { max-width: 100% }
  form, details, article { margin-bottom: 12px; padding: 14px; border-radius: 12px; background: #fff }
  :is(form, article) > h2 { margin-top: 0 }
  :is(details, article) > :last-child { margin-bottom: 0 }
  summary { margin: -14px; padding: 14px; font-weight: 600; cursor: pointer }
  summary + * { margin-top: 10px }
  input, select, button { max-width: 100%; min-height: 40px; margin: 4px 4px 4px 0; padding: 0 12px;
    border: 1px solid #d5d9e2; border-radius: 8px; background: #fff; color: inherit; font: inherit }
  button { padding: 0 22px; border: 0; border-radius: 20px; background: #1c62ec; color: #fff; cursor: pointer }
  button + button { background: #e9f0ff; color: #1c62ec }
`

/** A plain page for people, outside the app. `html` escapes the values that it is given. */
export const htmlPage = (title: string, body: unknown, refreshSeconds?: number) =>
  html`<!doctype html>
    <html lang="zh-Hans">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        ${refreshSeconds && html`<meta http-equiv="refresh" content="${refreshSeconds}" />`}
        <title>${title}</title>
        ${raw(`<style>${styles}</style>`)}
      </head>
      <body>
        <h1>${title}</h1>
        ${body}
      </body>
    </html>`
