const CODES = {
  CANCELLED: [1, 499],
  INVALID_ARGUMENT: [3, 400],
  NOT_FOUND: [5, 404],
  ALREADY_EXISTS: [6, 409],
  PERMISSION_DENIED: [7, 403],
  FAILED_PRECONDITION: [9, 400],
  UNIMPLEMENTED: [12, 501],
  INTERNAL: [13, 500],
  UNAUTHENTICATED: [16, 401],
} as const

/** A refusal as Firestore words it: by name in streams, by number for one target, by HTTP status elsewhere. */
export class CloudError extends Error {
  constructor(
    readonly status: keyof typeof CODES,
    message: string,
  ) {
    super(message)
  }

  get code(): number {
    return CODES[this.status][0]
  }

  get http(): number {
    return CODES[this.status][1]
  }
}

export const invalid = (message: string) => new CloudError('INVALID_ARGUMENT', message)

export const denied = () => new CloudError('PERMISSION_DENIED', 'Missing or insufficient permissions.')

/** What a client is told of any failure; the rest of it goes to the console. */
export function toCloudError(error: unknown): CloudError {
  if (error instanceof CloudError) return error
  console.error(error)
  return new CloudError('INTERNAL', 'The local cloud failed; its console says why.')
}
