import type { ServerError } from '@/api/operation'

/** Throw it to refuse a call: the app gets the status with {`code`, `message`, `causeMessage`}. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 400,
    readonly status: 400 | 401 | 403 | 404 | 409 | 429 | 500 | 501 = 400,
    readonly causeMessage = message,
  ) {
    super(message)
  }

  get body(): ServerError {
    return { code: this.code, message: this.message, causeMessage: this.causeMessage }
  }
}
