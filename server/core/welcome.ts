/*
 * Turns the demo actors and one base address into a single block of text: accounts under their
 * organisation's name, then one link per development page.
 */
import { groupBy } from 'es-toolkit'
import { demoPassword, listedActors } from './cast'

/** What the start command prints. The app's own address comes last, where it stays in sight. */
export function welcome(address: string) {
  // Somebody with several jobs appears once, under the organisation of the first, and somebody
  // without a job under "Others".
  const byOrganisation = groupBy(listedActors(), ({ jobs }) => jobs[0]?.org.name ?? 'Others')
  const accounts = Object.entries(byOrganisation).flatMap(([organisation, people]) => [
    `  ${organisation}`,
    ...people.map(({ phone, name, tryOut }) => `    ${phone}  ${name.padEnd(3, '　')}  ${tryOut}`),
  ])
  // The path is resolved relative to `address`, which therefore has to end with a slash: "/shop/"
  // keeps its "shop", while "/shop" would lose it.
  const backend = new URL('shopApiPrefix/development/', address)
  return [
    '',
    `Demo accounts, all with the password ${demoPassword}, and what to try with them:`,
    ...accounts,
    '',
    `Text messages, such as PINs: ${backend}outbox`,
    `Requests that wait for somebody's approval: ${backend}approvals`,
    `What customers have to pay, and their way to do so: ${backend}payments`,
    `Codes to scan, and pictures to recognise: ${backend}samples`,
    `A screen that waits for a QR sign-in: ${backend}screen`,
    `Push messages to a person's phone: ${backend}push`,
    `The warehouse that issues tools: ${backend}warehouse`,
    `Signing and returning trucks' receipts: ${backend}receipts`,
    `The links that electric fleets send: ${backend}fleetLinks`,
    `Updates of the app: ${backend}release`,
    '',
    `The app: ${address}`,
    '',
  ].join('\n')
}
