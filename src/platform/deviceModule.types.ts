/**
 * A device maker's SDK as the phone offers it. Any of its operations may be missing in a build, and each is tested
 * before it is called; each may fail, and may never answer once the device is gone.
 */
export interface DeviceModule<Events> {
  init?(...options: (object | null)[]): Promise<unknown>;
  isConnected?(): Promise<boolean>;
  addListener<Name extends keyof Events & string>(
    name: Name,
    listener: (event: Events[Name]) => void,
  ): { remove(): void };
}

export interface ModuleLinkEvent {
  connected?: boolean;
  mac?: string;
  /** Why a connect failed or the link was lost. */
  error?: string;
}

export interface SleepMinutes {
  totalMinutes?: number;
  deepMinutes?: number;
  lightMinutes?: number;
  remMinutes?: number;
  awakeMinutes?: number;
}

/** One night as a device keeps it. Its times are epoch milliseconds, from some devices seconds. */
export interface DeviceSleepNight extends SleepMinutes {
  startTimeMs?: number;
  endTimeMs?: number;
  sleepDayMs?: number;
}
