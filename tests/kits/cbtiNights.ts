import type { CbtiDiaryInput, CbtiJoinRequest } from "@/features/mind/cbti/types";

// The programme's nights stand apart from its phone, whose import loads the whole app.
export const JOIN: CbtiJoinRequest = {
  intake: { frequency: "gte3", duration: "gte3m", isAdult: true, safety: {} },
  consent: {
    version: "cbti-consent-2026-09",
    items: [{ key: "health_data", checkedAt: "2026-06-01T12:59:00Z" }],
    archiveOptIn: false,
    deviceInfo: { os: "ios", osVersion: "26", appVersion: "v1" },
  },
  wakeAnchor: "07:00",
  devices: [],
};

/** A night in bed from `bedTime` on, up at seven, awake for so many minutes in between. */
export const night = (bedTime: string, awake: number, over: Partial<CbtiDiaryInput> = {}): CbtiDiaryInput => ({
  ...{ bedTime, wakeTime: "07:00", solMin: awake, wasoMin: 0, emaMin: 0, preLightsMin: null, leaveCount: 0 },
  ...{ sleepiness: 1, napMin: null, caffeine: null, alcohol: null, special: null },
  ...{ inputMode: {}, deviceTier: null, deviceEstimates: null },
  ...over,
});
