/** Lines with a bracketed tag, at `warn` for failures and `info` for traces. Never log tokens, passwords or codes. */
export function createLog(tag: string) {
  const label = `[${tag}]`;
  return {
    info: (...details: unknown[]) => console.info(label, ...details),
    warn: (...details: unknown[]) => console.warn(label, ...details),
  };
}

/** What may be said of a caught failure. */
export function failureText(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}
