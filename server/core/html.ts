import { html } from 'hono/html'

export { html }

/** A plain page for people, outside the app. What `html` is given as a value is shown as text. */
export const htmlPage = (title: string, body: unknown, refreshSeconds?: number) =>
  html`<!doctype html>
    <html lang="zh-Hans">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        ${refreshSeconds && html`<meta http-equiv="refresh" content="${refreshSeconds}" />`}
        <title>${title}</title>
        <style>
          body {
            max-width: 640px;
            margin: 0 auto;
            padding: 20px 20px 48px;
            background: #fff;
            color: #111e36;
            font:
              15px/1.8 'PingFang SC',
              'Noto Sans CJK SC',
              system-ui,
              sans-serif;
          }
          h1 {
            font-size: 22px;
          }
          h2 {
            margin: 28px 0 4px;
            font-size: 17px;
          }
          p {
            margin: 0 0 12px;
          }
          small {
            color: #76777c;
          }
          a {
            color: #2972ff;
          }
          input,
          select,
          button {
            padding: 6px 12px;
            border: 1px solid #d5d9e2;
            border-radius: 6px;
            background: #fff;
            font: inherit;
          }
        </style>
      </head>
      <body>
        <h1>${title}</h1>
        ${body}
      </body>
    </html>`
