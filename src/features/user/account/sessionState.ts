/** What every step of the session tests again after each wait. */
export const sessionState = {
  /** Raised whenever the stored session is written or removed, and at the start of every login. */
  generation: 0,
  /** Writes and removals of the stored session under way. */
  changes: 0,
  /** Resolves when the newest of these changes has ended, however it ended. */
  lastChange: Promise.resolve() as Promise<unknown>,
  isLoggingIn: false,
};

export const isSessionInChange = (): boolean => sessionState.changes > 0;

export const isSessionSettled = (generation: number): boolean =>
  sessionState.generation === generation && !isSessionInChange();
