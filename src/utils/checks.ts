import type { Ref } from 'vue'

/**
 * A check, and the message if it fails. The form marks the row that the message names, or the one that `about` names, or
 * none if `about` is "". The rules of a form are a list of checks, in a function `…Checks`.
 */
export type Check = [isWrong: unknown, message: string, about?: string]

/** Checks for rows that occur in several cards. The row is marked in the card with this title. */
export const checksOfCard = (title: string, checks: Check[]) =>
  checks.map(([isWrong, message, row = message]): Check => [isWrong, message, title + row])

/** The message of the first failed check. */
export const firstWrong = (checks: readonly Check[]) => checks.find(([isWrong]) => isWrong)?.[1]

/** Opens the tab with the first failed check, and returns the tab's checks. */
export function checksOfTabs<Tab>(tab: Ref<Tab>, tabs: [tab: Tab, checks: Check[]][]) {
  const wrong = tabs.find(([, checks]) => firstWrong(checks))
  if (wrong) tab.value = wrong[0]
  return wrong?.[1] ?? []
}
