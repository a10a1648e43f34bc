import { createHash, randomBytes } from 'node:crypto'

/** A text that nobody can guess: tokens, tickets, file names. */
export const newSecret = () => randomBytes(24).toString('base64url')

/** The form in which secrets are stored. */
export const digest = (secret: string) => createHash('sha256').update(secret).digest('hex')
