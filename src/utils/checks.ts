import type { Ref } from 'vue'

/**
 * What is wrong, and what the user is told then. The form marks the row that this names, or that `about` does, which is
 * empty where there is none. A form's rules are a list of these, in a function `…Checks`.
 */
export type Check = [isWrong: unknown, message: string, about?: string]

/** For rows that several cards have alike: what is wrong is marked in the card with this title. */
export const checksOfCard = (title: string, checks: Check[]) =>
  checks.map(([isWrong, message, row = message]): Check => [isWrong, message, title + row])

/** The message of the first check that finds something wrong. */
export const firstWrong = (checks: readonly Check[]) => checks.find(([isWrong]) => isWrong)?.[1]

/** Opens the tab with the first thing that is wrong, and answers with its checks. */
export function checksOfTabs<Tab>(tab: Ref<Tab>, tabs: [tab: Tab, checks: Check[]][]) {
  const wrong = tabs.find(([, checks]) => firstWrong(checks))
  if (wrong) tab.value = wrong[0]
  return wrong?.[1] ?? []
}
