/** A failure whose message is for the user: it says what he can do about it. */
export class Problem extends Error {
  readonly isForUser = true
}

/** What the user reads about a failure: its own words where they are for him, else these. */
export const explain = (error: unknown, otherwise: string): string =>
  error instanceof Error && (error as Partial<Problem>).isForUser ? error.message : otherwise
