/**
 * Tells every store that the data of the phone's former account is being removed: while a reset runs,
 * nothing that follows the account is written. Only the account reset itself may begin one.
 */
let running = 0;

export const isAccountDataResetting = (): boolean => running > 0;

/** Returns the release; calling it again does nothing. */
export function beginAccountDataReset(): () => void {
  running += 1;
  let released = false;
  return () => {
    if (!released) running -= 1;
    released = true;
  };
}
