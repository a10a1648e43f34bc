import { admits, type Audience, type Standing } from '@/api/audience'
import { allPages } from '@/areas'
import type { Permissions } from '@/runtime/pages'
import { orgs } from './cast'
import type { Stored } from './database'
import { isWorking, organisations, type Member } from './people'
import { Registry } from './registry'

const roleSources = new Registry<string, (member: Stored<Member>) => string[]>('source of roles')

/** Adds roles that follow from a subject's records, such as managing a branch. */
export const deriveRoles = roleSources.add.bind(roleSources)

/** The tiles that the page tables declare. */
export const declaredMenus = () =>
  Object.entries(allPages).flatMap(([address, { title, menu = [] }]) =>
    [menu].flat().map(one => ({ name: title, address, ...one })),
  )

/** The permission codes that the page tables declare apart from any tile. */
const declaredPermissions = (): Permissions =>
  Object.assign({}, ...Object.values(allPages).map(page => page.permissions))

/** The member's organisation and roles, from which his codes follow. */
const standingWithoutCodes = (member: Stored<Member>): Standing => ({
  orgType: organisations.get(member.orgId)!.orgExtType,
  roles: [
    member.position,
    member.digitalMarketingRole,
    ...member.roles,
    ...(member.orgId === orgs.factory.id ? ['factory'] : []),
    ...[...roleSources.values()].flatMap(source => source(member)),
  ],
  codes: [],
})

/** The menus and permission codes of a member. The children of a tile come only with it. */
export function grantsOf(member: Stored<Member>) {
  const standing = standingWithoutCodes(member)
  const granted = (codes: Permissions = {}) =>
    Object.keys(codes).filter(code => admits(codes[code], standing))
  return {
    menus: declaredMenus()
      .filter(({ audience }) => admits(audience, standing))
      .map(menu => ({ ...menu, children: granted(menu.children) })),
    permissions: granted(declaredPermissions()),
  }
}

/** What audiences ask about a member. The codes are those of the menu list. */
export const standingOf = (member: Stored<Member>): Standing => ({
  ...standingWithoutCodes(member),
  get codes() {
    const { menus, permissions } = grantsOf(member)
    return [...menus.flatMap(({ code, children }) => [code, ...children]), ...permissions]
  },
})

export const isOneOf = (audience: Audience, member: Stored<Member>) => admits(audience, standingOf(member))

/** Whether the member still works, and belongs to the audience. */
export const worksAs = (audience: Audience, member: Stored<Member>) =>
  isWorking(member) && isOneOf(audience, member)
