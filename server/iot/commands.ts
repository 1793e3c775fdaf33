/*
 * Works out what a command changes about a bed, and stores nothing itself. `obey` picks the
 * service by the bed's product key and name, and hands it the sent parameters with the settings as
 * they stand, factory values included. The service returns just the settings that differ, and
 * `obey` lets them through if they consist of numbers. The caller has to write the result, for
 * instance with `changeBed`.
 */
import { asArray, type JsonRecord } from "@/core/read";
import type { QelProductKey } from "@/features/nights/beds/qelCatalog";
import type { Bed } from "./bed";
import { settingsOf } from "./messages";

/** What a service changes of the bed's settings: from what it was sent, and how they stand. */
type Service = (sent: JsonRecord, settings: JsonRecord) => JsonRecord;

/** The list with other values from this place on. */
function put(list: unknown, from: number, ...values: unknown[]): unknown[] {
  // `settingsOf` can hand out the factory's own list, which beds share, so the splice works on a
  // copy.
  const changed = [...(asArray(list) ?? [])];
  changed.splice(from, values.length, ...values);
  return changed;
}

/**
 * Counts sides from 0. Services whose `num` starts at 1 subtract one before they ask.
 */
const sideName = (side: unknown) => (side === 0 ? "Left" : "Right");
const warmth = (isOn: unknown, level: unknown) => (isOn === 1 ? 30 + 4 * Number(level) : 24);

/**
 * Each side has two places, mode and duration: side 1 with mode 3 for 20 turns [0, 0, 0, 0] into
 * [0, 0, 3, 20]. A duration of 0 also clears the mode.
 */
const setAirbagsMode: Service = ({ bedSide, mode, duration }, { airbagsMode }) => ({
  airbagsMode: put(airbagsMode, 2 * Number(bedSide), duration === 0 ? 0 : mode, duration),
});

/**
 * The same service can count differently by product: `num` 1 in `setPressure` is the right side
 * for qel_ip, but the left for qel_iswb.
 */
const SERVICES: Readonly<Record<QelProductKey, Readonly<Record<string, Service>>>> = {
  qel_ip: {
    setSnoreStatus: ({ snoreStatus }) => ({ snoreStatus }),
    setSnoreSensitivity: ({ snoreSensitivity, snoreMode }) => ({ snoreSensitivity, snoreMode }),
    // A duration of 10 becomes level 10, an `aiSleepTime` of 600 and work mode 2. The settings
    // spell `sleepHighTime` differently from the command.
    setAiSleep: ({ sleepStall, duration, sleepLowTime, sleepHeightTime }) => ({
      sleepStall,
      sleepLevel: duration,
      aiSleepTime: 60 * Number(duration),
      sleepLowTime,
      sleepHighTime: sleepHeightTime,
      workMode: duration === 0 ? 0 : 2,
    }),
    setHeating: ({ heatingStatus, heatingLevel }) => ({
      heatingStatus,
      heatingLevel,
      heatingTemp: warmth(heatingStatus, heatingLevel),
    }),
    setSupplementTime: ({ supplementTime }) => ({ supplementTime }),
    setTimeRange: ({ status, starthour, startminute, endhour, endminute }) => ({
      TimeRange: [status, starthour, startminute, endhour, endminute],
    }),
    // Place 14 is the last of the fifteen numbers in `regularTime`; the others stay.
    stopMorning: (_sent, { regularTime }) => ({ regularTime: put(regularTime, 14, 0), workMode: 0 }),
    setPressure: ({ num, pressure }) => ({ [`pressure${sideName(num)}`]: pressure }),
  },
  qel_iswb: {
    setAirbagsMode,
    setHeat: ({ bedSide, enable, level }, { heatData }) => ({
      heatData: put(heatData, 3 * Number(bedSide), enable, warmth(enable, level), level),
    }),
    setPressure: ({ num, pressure }) => ({ [`pressure${sideName(Number(num) - 1)}`]: pressure }),
    setSleepMaxPressure: ({ sleepMaxPressure }) => ({ sleepMaxPressure }),
    // Action 0 remembers the present pressure of that side, any other brings it back. With nothing
    // remembered the pressure stays as it is.
    setMemoryPressure({ bedSide, action }, settings) {
      const [pressure, memory] = ["pressure", "memory"].map((name) => name + sideName(bedSide)) as [string, string];
      return action === 0 ? { [memory]: settings[pressure] } : { [pressure]: settings[memory] ?? settings[pressure] };
    },
  },
  qel_ib: {
    setAirbagsMode,
    setPressure: ({ num, pressure }, { airbagsPressure }) => ({
      airbagsPressure: put(airbagsPressure, Number(num) - 1, pressure),
    }),
    setSnoreStatus: ({ bedSide, sensitivity }, { snoreStatus }) => ({
      snoreStatus: put(snoreStatus, Number(bedSide), sensitivity),
    }),
    // Counted as the heights are reported: left head, leg, right head.
    setMotor: ({ num, height }, { motorHeight }) => ({ motorHeight: put(motorHeight, Number(num) - 1, height) }),
    setRegularTime: ({ weekDayTime, enable, bedSide }) => ({
      [`${sideName(bedSide)}RegularTime`]: [...(asArray(weekDayTime) ?? []), enable],
    }),
  },
};

/**
 * A parameter that was not sent arrives here as undefined, or as NaN after arithmetic, and fails
 * either way.
 */
const isWhole = (value: unknown): boolean =>
  [value].flat().every((part) => typeof part === "number" && !Number.isNaN(part));

/** Null for a service that the bed doesn't know, or can't make sense of. */
export function obey(bed: Bed, service: string, sent: JsonRecord): Partial<Bed> | null {
  if (service === "socketStatus") return { reportsFast: sent.status === 1 };
  const changes = SERVICES[bed.productKey][service]?.(sent, settingsOf(bed));
  // One bad value refuses the whole command. Changes are laid over the bed's own settings without
  // the factory's, so those are still merged in at reading.
  return changes && Object.values(changes).every(isWhole) ? { settings: { ...bed.settings, ...changes } } : null;
}
