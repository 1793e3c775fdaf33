import { asArray, asNumber } from "@/core/read";

/** The words of the commands that the beds take, with the values that they stand for. */

/** `num` n lies on the left side and faces n + 4. */
export const IB_AIRBAG_ZONES = ["左肩", "左腰", "左臀", "左腿", "右肩", "右腰", "右臀", "右腿"].map((label, index) => ({
  num: index + 1,
  label,
}));

/** Heights in the motors' own units. */
export const IB_MOTOR_PRESETS = [
  { key: "read", label: "阅读", head: 3150, leg: 2250 },
  { key: "zero", label: "零压", head: 1350, leg: 1550 },
  { key: "flat", label: "放平", head: 0, leg: 0 },
  { key: "rise", label: "起床", head: 2850, leg: 0 },
  { key: "relax", label: "放松", head: 0, leg: 2250 },
] as const;

/** What the head does when somebody snores. */
export const IB_SNORE_HEIGHTS = [
  { value: "0", label: "放平" },
  { value: "1350", label: "零压" },
  { value: "2300", label: "起床" },
] as const;

const DEFLATE = 5;
export const QEL_AIRBAG_MODES = [
  { value: 1, label: "曲线" },
  { value: 2, label: "助眠" },
  { value: 3, label: "深睡" },
  { value: 4, label: "海浪" },
  { value: DEFLATE, label: "抽气" },
] as const;
/** The airbag modes that massage while one sleeps. */
export const IB_SLEEP_AIRBAG_MODES = QEL_AIRBAG_MODES.filter(({ value }) => value !== DEFLATE);

export const QEL_AIRBAG_MODE_LABEL: Readonly<Record<number, string>> = {
  0: "无",
  ...Object.fromEntries(QEL_AIRBAG_MODES.map(({ value, label }) => [value, label])),
};

export const qelAirbagModeLabel = (mode: number | undefined): string =>
  mode === undefined ? "--" : (QEL_AIRBAG_MODE_LABEL[mode] ?? String(mode));
export const isQelAirbagMassageMode = (mode: number | undefined): boolean =>
  IB_SLEEP_AIRBAG_MODES.some(({ value }) => value === mode);

/** Sunday first, as in a wake-up list. */
export const IB_WEEKDAY_LABELS = ["日", "一", "二", "三", "四", "五", "六"] as const;

/** The larger the value, the less sensitive. */
export const SNORE_SENSITIVITY = [
  { key: "high", label: "高", value: 3 },
  { key: "mid", label: "中", value: 6 },
  { key: "low", label: "低", value: 9 },
] as const;

/** How the pillow's two airbags take turns. */
export const IP_SNORE_MODES = [
  { value: 0, label: "同步" },
  { value: 1, label: "交替" },
  { value: 2, label: "随机" },
] as const;
export const HEAT_LEVELS = [
  { value: 0, label: "低" },
  { value: 1, label: "中" },
  { value: 2, label: "高" },
] as const;
export const AI_SLEEP_STALLS = [
  { value: 0, label: "轻柔" },
  { value: 1, label: "适中" },
  { value: 2, label: "明显" },
] as const;

interface MotorCommand {
  num: number;
  height: number;
}

/** The steps to a posture, the leg last. A bed with two motors has one head part for both sides. */
export function ibMotorInvokePlan(
  { head, headR = head, leg }: { head: number; headR?: number; leg: number },
  motorNum?: number,
): MotorCommand[] {
  const heads =
    motorNum === 2
      ? [{ num: 1, height: head }]
      : [
          { num: 1, height: head },
          { num: 3, height: headR },
        ];
  return [...heads, { num: 2, height: leg }];
}

const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** When the mattress wakes one side: seven flags from Sunday on, then hour, minute and whether it does. */
export function parseIbRegular(value: unknown) {
  const list = asArray(value);
  if (!list || list.length < 9) return null;
  return {
    days: IB_WEEKDAY_LABELS.map((_, day) => (list[day] === 1 ? 1 : 0)),
    hour: within(asNumber(list[7]) ?? 7, 0, 23),
    minute: within(asNumber(list[8]) ?? 0, 0, 59),
    enable: list[9] === 1,
  };
}

/** The pressure on the grid of the steps; a limit that lies beside it is taken as it is. */
export const clampPressure = (value: number, least: number, most: number, step = 100): number =>
  within(Math.round(value / step) * step, least, most);
