/** Up to `length` random base-36 characters (fewer when the random number happens to be short). */
export function randomBase36(length = 8): string {
  return Math.random()
    .toString(36)
    .slice(2, 2 + length);
}

/** The id of a locally made record: prefix, epoch milliseconds and a random tail, joined by underscores. */
export function createId(prefix: string, now = Date.now()): string {
  return `${prefix}_${now}_${randomBase36()}`;
}
