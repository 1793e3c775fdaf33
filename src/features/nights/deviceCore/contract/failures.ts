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
