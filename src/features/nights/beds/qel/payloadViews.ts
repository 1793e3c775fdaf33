/*
 * Turns the state properties of three kinds of bed into numbers by key and labelled rows of text.
 * A view gives names to the places of the message's lists and to its plain properties, then
 * `drawFields` looks those names up through a table of rows, so a key must be spelled alike in
 * both. Rows that need more than one number, such as schedules, get their text from the view
 * itself. `ibView` also passes its numbers through `stabilizeIbVitals`, so with a serial number
 * its result depends on earlier calls.
 */
import { asArray, asNumber, asRecord, type JsonRecord } from "@/core/read";
import { IB_AIRBAG_ZONES, IB_WEEKDAY_LABELS, qelAirbagModeLabel } from "./commandTables";
import {
  clockTime,
  drawFields,
  type FieldRow,
  isOn,
  isSnoring,
  numbersIn,
  numbersOf,
  oneOf,
  presenceText,
  type QelPayloadView,
  timeSpan,
  UNKNOWN,
} from "./viewFields";
import { stabilizeIbVitals } from "./vitalHold";

/**
 * A code is the place of its word, counted from zero: 0 is "同步" and 2 is "随机". Reordering the
 * words changes what the codes mean.
 */
const pattern = oneOf("同步", "交替", "随机");
const airbag = oneOf("停止", "充气", "放气");
const level = oneOf("低", "中", "高");
const motor = oneOf("停止", "正转", "反转");

/** A setting that has a time, or is off. */
const scheduled = (status: number | undefined, time: () => string): string =>
  status === undefined ? UNKNOWN : status === 1 ? time() : "关";

const IP_FIELDS: readonly FieldRow[] = [
  ["heart", "心率"],
  ["breathing", "呼吸"],
  ["person", "在枕"],
  ["pressureLeft", "左气压"],
  ["pressureRight", "右气压"],
  ["workMode", "工作模式", oneOf("空闲", "高低调节", "助眠", "止鼾", "早安唤醒")],
  ["snoreStatus", "止鼾", isOn],
  ["snoreSensitivity", "止鼾灵敏度"],
  ["snoreMode", "止鼾模式", pattern],
  ["gasbagStatusLeft", "左气囊", airbag],
  ["gasbagStatusRight", "右气囊", airbag],
  ["heatingStatus", "加热", isOn],
  ["heatingLevel", "加热档", level],
  ["heatingTemp", "温度"],
  ["heatingTime", "加热剩余秒"],
  ["aiSleepTime", "助眠剩余秒"],
  ["sleepStall", "助眠档", level],
  ["sleepLevel", "助眠时长分"],
  ["sleepLowTime", "助眠低点秒"],
  ["sleepHighTime", "助眠高点秒"],
  ["supplementTime", "补气间隔时"],
  ["TimeRange", "免打扰"],
  ["regularTime", "早安唤醒"],
  ["morningPressureMode", "唤醒气囊", pattern],
  ["morningRouse", "唤醒持续秒"],
  ["morningRunning", "唤醒执行", isOn],
];
/**
 * The order is that of the places in the `TimeRange` list: the switch, then start and end as hour
 * and minute.
 */
const QUIET_HOURS = ["Status", "StartHour", "StartMinute", "EndHour", "EndMinute"].map((part) => `timeRange${part}`);
/**
 * These names count from place 7 of `regularTime`: hour at 7, minute at 8, switch at 9. The null
 * keeps place 11 unnamed, so that the names behind it stay on their places.
 */
const MORNING = ["Hour", "Minute", "Enable", "Freq", null, "PressureMode", "Rouse", "Running"].map(
  (part) => part && `morning${part}`,
);
/**
 * What comes out of the two lists is left out here, since `ipView` adds it under names of its own
 * and the list properties aren't single numbers.
 */
const IP_NUMBERS = IP_FIELDS.map(([key]) => key).filter((key) => !/^(?:morning|TimeRange$|regularTime$)/.test(key));

/** The pillow. */
export function ipView(status: JsonRecord = {}, presence?: boolean): QelPayloadView {
  const quietHours = numbersIn(status.TimeRange, QUIET_HOURS);
  const morning = numbersIn(status.regularTime, MORNING, 7);
  const numbers = { ...numbersOf(status, IP_NUMBERS), ...quietHours, ...morning };
  // With the switch taken out, the four clock parts remain for `timeSpan`: [1, 22, 0, 7, 0] gives
  // 22:00 to 07:00.
  const { timeRangeStatus, ...quietTimes } = quietHours;
  return {
    numbers,
    fields: drawFields(IP_FIELDS, numbers, {
      person: presenceText(presence, "在枕", "离枕"),
      TimeRange: scheduled(timeRangeStatus, () => timeSpan(Object.values(quietTimes))),
      regularTime: asArray(status.regularTime)
        ? scheduled(morning.morningEnable ?? 0, () => clockTime(morning.morningHour, morning.morningMinute))
        : UNKNOWN,
    }),
  };
}

const PERSONS: Readonly<Record<string, string>> = { 0: "初始化", 1: "有人", 2: "无人" };
/**
 * A missing code looks up the empty key, which `PERSONS` doesn't have, and so ends as unknown like
 * a code outside 0 to 2.
 */
export const qelIbPersonLabel = (code: number | undefined): string => PERSONS[code ?? ""] ?? UNKNOWN;

/**
 * Left side first, then right. `HR` of one mattress and `heartData` of the other are both read by
 * this order, so a change here touches both.
 */
const RATES = ["heartL", "breathL", "snoreL", "heartR", "breathR", "snoreR"];
const AIRBAG_MODES = ["airModeL", "airMinL", "airModeR", "airMinR"];
const RATE_FIELDS: readonly FieldRow[] = [
  ["heartL", "左心率"],
  ["breathL", "左呼吸"],
  ["snoreL", "左打鼾", isSnoring],
  ["heartR", "右心率"],
  ["breathR", "右呼吸"],
  ["snoreR", "右打鼾", isSnoring],
];
const AIRBAG_MODE_FIELDS: readonly FieldRow[] = [
  ["airModeL", "左气囊模式", qelAirbagModeLabel],
  ["airMinL", "左模式分钟"],
  ["airModeR", "右气囊模式", qelAirbagModeLabel],
  ["airMinR", "右模式分钟"],
];

const IB_FIELDS: readonly FieldRow[] = [
  ...RATE_FIELDS,
  ["person", "在床"],
  ["personL", "左床", qelIbPersonLabel],
  ["personR", "右床", qelIbPersonLabel],
  ...IB_AIRBAG_ZONES.map(({ num, label }) => [`bag${num}`, label] as const),
  ["motor0", "左头高度"],
  ["motor1", "腿部高度"],
  ["motor2", "右头高度"],
  ["motorRun0", "左头电机", motor],
  ["motorRun1", "腿部电机", motor],
  ["motorRun2", "右头电机", motor],
  ["motorRun3", "电机4", motor],
  ["snoreSensL", "左止鼾灵敏度"],
  ["snoreSensR", "右止鼾灵敏度"],
  ["leftRegular", "左早安唤醒"],
  ["rightRegular", "右早安唤醒"],
  ["adaptiveL", "左自适应"],
  ["adaptiveR", "右自适应"],
  ...AIRBAG_MODE_FIELDS,
];

/** When one side is woken, and on which days. */
export function formatIbRegular(value: unknown): string {
  // Places 0 to 6 mark the weekdays, 7 and 8 hold hour and minute, 9 the switch. A list that ends
  // before place 9 reads as unknown, unlike the pillow's, where a missing switch means off.
  const list = asArray(value) ?? [];
  return scheduled(asNumber(list[9]), () => {
    // A day's place in the list picks its label: marks at 1, 3 and 5 give 一三五. With no day marked
    // the time stands alone.
    const days = IB_WEEKDAY_LABELS.filter((_, day) => list[day] === 1).join("");
    return `${clockTime(list[7], list[8])}${days && ` 周${days}`}`;
  });
}

/** When one side follows the sleeper by itself. */
export function formatAdaptive(value: unknown, side: number): string {
  // Side 0 is the left and 1 the right. A side that isn't there becomes an empty record, so its
  // status is missing and the text is unknown.
  const { status, startH, startM, endH, endM } = asRecord(asArray(value)?.[side]) ?? {};
  return scheduled(asNumber(status), () => timeSpan([startH, startM, endH, endM]));
}

/** The mattress. With a serial number, rates outlast the gaps between two measurements. */
export function ibView(params: JsonRecord, presence?: boolean, sn = ""): QelPayloadView {
  // The occupancy codes have to go in together with the rates: a held rate is dropped once its
  // side is told to be empty. An `HR` that is there wins over `hr`, even as an empty list.
  const numbers = stabilizeIbVitals(
    {
      ...numbersIn(params.HR ?? params.hr, RATES),
      ...numbersIn(params.airbagsPerson, ["personL", "personR"]),
      ...numbersIn(params.motorHeight, ["motor0", "motor1", "motor2"]),
      ...numbersIn(params.motorStatus, ["motorRun0", "motorRun1", "motorRun2", "motorRun3"]),
      ...numbersIn(params.snoreStatus, ["snoreSensL", "snoreSensR"]),
      ...numbersIn(params.airbagsMode, AIRBAG_MODES),
      ...numbersIn(
        params.airbagsPressure,
        IB_AIRBAG_ZONES.map(({ num }) => `bag${num}`),
      ),
    },
    sn,
  );
  // The `person` row speaks of the whole bed and comes from the caller's `presence`, while
  // `personL` and `personR` show the codes as told.
  return {
    numbers,
    fields: drawFields(IB_FIELDS, numbers, {
      person: presenceText(presence, "在床", "离床"),
      leftRegular: formatIbRegular(params.LeftRegularTime),
      rightRegular: formatIbRegular(params.RightRegularTime),
      adaptiveL: formatAdaptive(params.adaptive, 0),
      adaptiveR: formatAdaptive(params.adaptive, 1),
    }),
  };
}

const ISWB_FIELDS: readonly FieldRow[] = [
  ...RATE_FIELDS,
  ["pressureLeft", "左气压"],
  ["pressureRight", "右气压"],
  ["heatL", "左加热", isOn],
  ["heatTempL", "左温度"],
  ["heatLevelL", "左加热档", level],
  ["heatR", "右加热", isOn],
  ["heatTempR", "右温度"],
  ["heatLevelR", "右加热档", level],
  ...AIRBAG_MODE_FIELDS,
  ["sleepMaxPressure", "助眠最高气压"],
];

/** The mattress with lumbar support. */
export function iswbView(params: JsonRecord): QelPayloadView {
  // Nothing is held over here: a rate of zero is passed on as zero. `heatData` has three places a
  // side, in the order switch, temperature, level.
  const numbers = {
    ...numbersIn(params.heartData, RATES),
    ...numbersOf(params, ["pressureLeft", "pressureRight", "sleepMaxPressure"]),
    ...numbersIn(params.heatData, ["heatL", "heatTempL", "heatLevelL", "heatR", "heatTempR", "heatLevelR"]),
    ...numbersIn(params.airbagsMode, AIRBAG_MODES),
  };
  return { numbers, fields: drawFields(ISWB_FIELDS, numbers) };
}
