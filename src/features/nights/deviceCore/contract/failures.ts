/**
 * What a connect fails with when the device isn't in the user's account any more, because it was removed there or given
 * away. Only he himself may add it again.
 */
export class DeviceNotBoundError extends Error {
  constructor() {
    super("这台设备已不在你的账号里");
    this.name = "DeviceNotBoundError";
  }
}

/** What went wrong, in words that the user can read: a phone's modules and libraries speak English. */
export function readableFailure(failure: unknown, otherwise: string): string {
  const message = typeof failure === "string" ? failure : (failure as Error | null)?.message;
  return message && /\p{Script=Han}/u.test(message) ? message : otherwise;
}
