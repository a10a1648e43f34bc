import { demoPassword, demoPeople } from './people'

/** What the start command prints under the addresses of the app. */
export function welcome(address: string) {
  const people = demoPeople.map(({ phone, name, what }) => `  ${phone}  ${name}: ${what}`)
  const backend = new URL('shopApiPrefix/development/', address)
  return [
    '',
    `Demo accounts, all with the password ${demoPassword}:`,
    ...people,
    '',
    `Text messages, such as PINs: ${backend}outbox`,
    `Requests that wait for somebody's approval: ${backend}approvals`,
    `A screen that waits for a QR sign-in: ${backend}screen`,
    `Push messages to a person's phone: ${backend}push`,
    `Updates of the app: ${backend}release`,
    '',
  ].join('\n')
}
