/**
 * All that Velmo's ears learn, what takes the longest first. Each has a file of its name, and there `weighRequests` learns `requests`: by
 * these names its lessons are found.
 */
export const EARS = {
  talk: async () => (await import("./talk")).weighTalk(),
  danger: async () => (await import("./danger")).weighDanger(),
  requests: async () => (await import("./requests")).weighRequests(),
  nextToNote: async () => (await import("./nextToNote")).weighNextToNote(),
  sounds: async () => (await import("./sounds")).weighSounds(),
  nights: async () => (await import("./nights")).weighNights(),
  stakeWords: async () => (await import("./stakeWords")).weighStakeWords(),
  denial: async () => (await import("./denial")).weighDenial(),
  afterAlarm: async () => (await import("./afterAlarm")).weighAfterAlarm(),
  atStake: async () => (await import("./atStake")).weighAtStake(),
  fates: async () => (await import("./fates")).weighFates(),
  groans: async () => (await import("./groans")).weighGroans(),
  kinds: async () => (await import("./kinds")).weighKinds(),
  memory: async () => (await import("./memory")).weighMemory(),
  afterKept: async () => (await import("./afterKept")).weighAfterKept(),
  medicine: async () => (await import("./medicine")).weighMedicine(),
  remarks: async () => (await import("./remarks")).weighRemarks(),
};
export type EarName = keyof typeof EARS;
