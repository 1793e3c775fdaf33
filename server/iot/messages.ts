/*
 * Puts a bed's settings and its sleepers into the raw messages that the cloud would hold.
 * `latestOf` takes the time of the last report and builds both the state and the night from that
 * one moment, so their heart and breath rates agree. Both get these rates from `rates`, and each
 * product key has its own shape of message. Nothing is stored: the same bed at the same moment
 * gives the same messages.
 */
import type { JsonRecord } from "@/core/read";
import type { QelProductKey } from "@/features/nights/beds/qelCatalog";
import type { Store } from "../store";
import { type Bed, lastReportOf } from "./bed";
import { bodyAt } from "./night";

/**
 * Seven days, the hour, the minute, and last whether it is on, in the order that `setRegularTime`
 * writes. Both sides of qel_ib share this one list, so it must not be changed in place.
 */
const WORKDAYS_AT_7 = [0, 1, 1, 1, 1, 1, 0, 7, 0, 0];
const ADAPTIVE = { status: 0, startH: 22, startM: 30, endH: 6, endM: 30 };

/** As the beds leave the factory. */
const FACTORY: Readonly<Record<QelProductKey, JsonRecord>> = {
  qel_ip: {
    pressureLeft: 1500,
    pressureRight: 1500,
    workMode: 0,
    snoreStatus: 1,
    snoreSensitivity: 6,
    snoreMode: 0,
    gasbagStatusLeft: 0,
    gasbagStatusRight: 0,
    heatingStatus: 0,
    heatingLevel: 1,
    heatingTemp: 24,
    heatingTime: 0,
    aiSleepTime: 0,
    sleepStall: 1,
    sleepLevel: 20,
    sleepLowTime: 3,
    sleepHighTime: 3,
    supplementTime: 1,
    TimeRange: [1, 22, 0, 7, 0],
    regularTime: [...WORKDAYS_AT_7, 0, 0, 0, 60, 0],
  },
  qel_ib: {
    airbagsPressure: [2600, 2800, 3000, 2600, 2600, 2800, 3000, 2600],
    motorHeight: [0, 0, 0],
    motorStatus: [0, 0, 0, 0],
    airbagsMode: [0, 0, 0, 0],
    snoreStatus: [6, 6],
    LeftRegularTime: WORKDAYS_AT_7,
    RightRegularTime: WORKDAYS_AT_7,
    adaptive: [ADAPTIVE, ADAPTIVE],
  },
  qel_iswb: {
    pressureLeft: 2000,
    pressureRight: 2000,
    heatData: [0, 24, 1, 0, 24, 1],
    airbagsMode: [0, 0, 0, 0],
    sleepMaxPressure: 6000,
  },
};

/**
 * Fixed for each product; commands reach the settings and never these.
 */
const CHARACTERISTICS: Readonly<Record<QelProductKey, JsonRecord>> = {
  qel_ip: { minPressure: 800, maxPressure: 8000, minSnoreSensitivity: 3, maxSnoreSensitivity: 9, deviceVer: 2 },
  qel_ib: { airbagsNum: 8, airbagsChannel: 8, motorNum: 3, motorHall: 1, minPressure: 1000, maxPressure: 8000 },
  qel_iswb: { motorNum: 0, heatNum: 2, minPressure: 800, maxPressure: 12_000 },
};

/**
 * Merges only the top level: a changed list replaces the factory's as a whole, which is why
 * services return complete lists.
 */
export const settingsOf = ({ productKey, settings }: Bed): JsonRecord => ({ ...FACTORY[productKey], ...settings });

/** The lists of both sides hold three numbers for each: heart, breath and whether it snores. */
function rates({ people, isSnoring }: Bed, at: number): number[][] {
  // The right side reads the body nine seconds later and adds 3 to the heart rate, so that two
  // sleepers differ. An empty side is all zeros, even while the bed snores.
  return people.map((isThere, side) => {
    const { heart, breath } = bodyAt(at + side * 9000);
    return isThere ? [heart + 3 * side, breath, Number(isSnoring)] : [0, 0, 0];
  });
}

function stateOf(bed: Bed, at: number): JsonRecord {
  const settings = settingsOf(bed);
  const [left = [], right = []] = rates(bed, at);
  // Here 2 stands for an empty side, whereas `person` elsewhere uses 0.
  const airbagsPerson = bed.people.map((isThere) => (isThere ? 1 : 2));
  if (bed.productKey === "qel_ib") return { ...settings, HR: [...left, ...right], airbagsPerson };
  if (bed.productKey === "qel_iswb") return { ...settings, heartData: [...left, ...right], airbagsPerson };
  // The pillow has one sleeper, the first of `people`; the second place is not looked at.
  const [heart, breathing] = left;
  return { deviceStatus: { ...settings, heart, breathing, person: Number(bed.people[0]) } };
}

function nightOf(bed: Bed, at: number): JsonRecord {
  const [left = [], right = []] = rates(bed, at);
  const { motion } = bodyAt(at);
  // Among the stages only wake, with 0.6, lies above this limit, so moving means being awake.
  const moving = motion > 0.35 ? 1 : 0;
  const sides = [left, right].map(([heart = 0, breath = 0, snore = 0], side) => ({
    person: Number(bed.people[side]),
    heart,
    breath,
    snore,
  }));
  if (bed.productKey === "qel_ib") {
    // Six numbers for each side make twelve; the message ends after eleven, without the last 0.
    return {
      ibNew: sides.flatMap(({ person, snore, breath, heart }) => [person, snore, 0, breath, heart, 0]).slice(0, 11),
    };
  }
  if (bed.productKey === "qel_iswb") {
    // Five numbers for each side. `moving` comes from the bed's own moment and is the same for
    // both, even where nobody lies.
    return {
      ISWBSleepReport: sides.flatMap(({ person, snore, breath, heart }) => [person, snore, breath, heart, moving]),
    };
  }
  const [{ person, heart: heartRate, breath: breathing } = { person: 0, heart: 0, breath: 0 }] = sides;
  const snores = bed.isSnoring ? { snoreStatus: 3, snoreKill: 1, db: 52 } : { snoreStatus: 0, snoreKill: 0, db: 34 };
  return { SleepReportNew: { person, heartRate, breathing, moving, ...snores } };
}

/** What the cloud holds of a bed that has ever reported. */
export function latestOf(store: Store, bed: Bed) {
  // For a bed that is off this moment stands still, and the messages with it.
  const at = lastReportOf(store, bed);
  const receivedAt = new Date(at).toISOString();
  const { sn, productKey } = bed;
  return {
    sn,
    productKey,
    topic: `/${productKey}/${sn}/thing/property/post`,
    receivedAt,
    raw: { params: stateOf(bed, at) },
    sleepRaw: { params: nightOf(bed, at) },
    sleepReceivedAt: receivedAt,
    configRaw: {
      params: {
        firmwareVer: "1.2.3",
        characteristic: { reportIerVal: 60, ...CHARACTERISTICS[productKey], bleName: sn },
      },
    },
    configReceivedAt: bed.boundAt ?? receivedAt,
  };
}
