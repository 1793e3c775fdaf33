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

/** What of a device lies in its maker's cloud can't be read: the phone has no network, or one that leads nowhere. */
export const CLOUD_OUT_OF_REACH = "暂时连不上云端，请检查手机的网络";
