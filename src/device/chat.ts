/** The chat service's client, as far as the session needs it. */
export interface ImClient {
  login(account: { userID: string; userSig: string }): Promise<unknown>
  /** Never rejects, also when nobody is signed in. */
  logout(): Promise<unknown>
  destroy(): Promise<unknown>
}

export interface ImEvents {
  /** Signed in, with the conversations there. */
  ready(): void
  /** The same user has signed in on another phone. */
  kickedOut(): void
}

type CreateClient = (applicationId: string, events: ImEvents) => ImClient

let create: CreateClient | undefined
let client: ImClient | undefined

/** Which service the app chats through. Until one is set, the app runs without chat. */
export const setImService = (service: CreateClient) => void (create = service)

/** Replaces the client of before. */
export async function createImClient(applicationId: string, events: ImEvents) {
  await client?.destroy()
  client = create?.(applicationId, events)
}

export const imClient = () => client
