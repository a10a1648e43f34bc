import { now } from './clock'
import { collection } from './database'
import { developmentRoute } from './development'
import { html, htmlPage } from './html'

interface TextMessage {
  to: string
  text: string
  sentAt: number
}

const messages = collection<TextMessage>('textMessages')

/** Plays the sending of a text message, which developers read on the page below. */
export function sendText(to: string, text: string) {
  messages.insert({ to, text, sentAt: now() })
}

/** The last messages, the latest first. */
const lastMessages = () => messages.all().slice(-50).toReversed()

const refreshSeconds = 5

developmentRoute('outbox', http =>
  http.html(
    htmlPage(
      '短信发件箱',
      lastMessages().map(
        ({ to, text, sentAt }) =>
          html`<article>
            ${text}<br /><small>${to} · ${new Date(sentAt).toLocaleString('zh-CN')}</small>
          </article>`,
      ),
      refreshSeconds,
    ),
  ),
)
developmentRoute('outbox.json', http =>
  http.json(lastMessages().map(({ to, text, sentAt }) => ({ to, text, sentAt }))),
)
