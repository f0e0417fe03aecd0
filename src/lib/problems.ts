/** An error whose message is shown to the user. It says what he can do about it. */
export class Problem extends Error {
  readonly isForUser = true
}

/** The text that the user reads about an error: the error's own message if it is meant for him, else `otherwise`. */
export const explain = (error: unknown, otherwise: string): string =>
  error instanceof Error && (error as Partial<Problem>).isForUser ? error.message : otherwise
