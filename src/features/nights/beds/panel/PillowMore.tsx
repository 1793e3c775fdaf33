/*
 * Draws the pillow's settings tab: pressure per side, the refill interval, quiet hours, device and
 * Wi-Fi. Each section has its own save button and service, so saving one sends nothing of the
 * others. The values are shared with the pillow's other tabs through the controls passed in.
 */
import { SwitchRow } from "@/ui";
import { clampPressure } from "../qel/commandTables";
import { clockTime } from "../qel/viewFields";
import { DeviceSection, lastReportText, WifiSection } from "./commonSections";
import { Choice, CommandButton, Controls, Hint, Section, Stepper } from "./controls";
import type { PillowTabProps } from "./pillowValues";
import { SIDES } from "./types";

/**
 * The position is the mode number that the pillow reports, so the order must stay: 2 reads 助眠.
 */
const WORK_MODES = ["空闲", "高低调节", "助眠", "止鼾", "早安唤醒"];
/**
 * Spread into the stepper and passed to the clamp, which keeps both on the same limits.
 */
const PRESSURE = { min: 800, max: 8000, step: 100 };

function QuietHours({ panel, controls: { values, change, isKnown } }: PillowTabProps) {
  const { quietOn, startHour, startMinute, endHour, endMinute } = values;
  const disabled = panel.busyKey !== null;
  // Draws one of the four time fields. The field's name is both the key read from `values` and the
  // key written by `change`, so a new name must exist in the values.
  const stepper = (name: "startHour" | "startMinute" | "endHour" | "endMinute", label: string) => {
    // The limits hang on the ending of the name: `startHour` runs from 0 to 23, `startMinute` from
    // 0 to 59. Any name not ending in Hour is treated as minutes.
    const limits = name.endsWith("Hour") ? { max: 23, unit: "时" } : { max: 59, unit: "分" };
    return (
      <Stepper
        {...{ label, disabled, min: 0, step: 1, ...limits }}
        value={values[name]}
        onChange={(value) => change({ [name]: value })}
      />
    );
  };
  // The times go along even when the status is 0. Start and end aren't compared, so 22:00 to 7:00
  // is sent just as entered.
  const send = () =>
    panel.sendIotService("setTimeRange", {
      status: quietOn ? 1 : 0,
      starthour: startHour,
      startminute: startMinute,
      endhour: endHour,
      endminute: endMinute,
    });
  return (
    <Section title="免打扰">
      <SwitchRow
        title="夜间免打扰"
        value={quietOn}
        disabled={disabled}
        onChange={(isOn) => change({ quietOn: isOn })}
      />
      <Hint text={`开始 ${clockTime(startHour, startMinute)}`} />
      {stepper("startHour", "开始时")}
      {stepper("startMinute", "开始分")}
      <Hint text={`结束 ${clockTime(endHour, endMinute)}`} />
      {stepper("endHour", "结束时")}
      {stepper("endMinute", "结束分")}
      <CommandButton
        panel={panel}
        variant="secondary"
        busyKey="setTimeRange"
        label="保存免打扰"
        done="已保存免打扰"
        isKnown={isKnown("quietOn")}
        action={send}
      />
    </Section>
  );
}

/** What is set once, and the pillow itself. */
export function PillowMore({ panel, controls }: PillowTabProps) {
  // `controls` is taken apart here and not in the signature because `QuietHours` needs it whole.
  const { values, change, isKnown } = controls;
  const { side, refillHours } = values;
  const disabled = panel.busyKey !== null;
  // The clamped pressure is the one shown and sent; `values.pressure` may have been cleared by a
  // change of side.
  const pressure = clampPressure(values.pressure, PRESSURE.min, PRESSURE.max, PRESSURE.step);
  // The side goes out as `num` without a shift, unlike on the lumbar mattress, where one is added.
  // The device section gets a hint of its own, which replaces the default, so the last report is
  // joined to the work mode by hand.
  return (
    <Controls>
      <Section title="左右气压">
        <Choice options={SIDES} value={side} onChange={(value) => change({ side: value, pressure: undefined })} />
        <Stepper
          label="气压"
          {...{ ...PRESSURE, disabled, unit: "Pa" }}
          value={pressure}
          onChange={(value) => change({ pressure: value })}
        />
        <Hint text="点“调节气压”后，气囊会马上充气或放气。" />
        <CommandButton
          panel={panel}
          busyKey="setPressure"
          label="调节气压"
          done="已调节气压"
          isKnown={isKnown("pressure")}
          action={() => panel.sendIotService("setPressure", { num: side, pressure })}
        />
      </Section>
      <Section title="自动补气">
        <Hint text="间隔为 0 即关闭。用于气囊缓慢漏气后的补偿。" />
        <Stepper
          label="补气间隔"
          {...{ disabled, min: 0, max: 24, step: 1, unit: "小时" }}
          value={refillHours}
          onChange={(value) => change({ refillHours: value })}
        />
        <CommandButton
          panel={panel}
          variant="secondary"
          busyKey="setSupplementTime"
          label="保存补气间隔"
          done="已保存补气间隔"
          isKnown={isKnown("refillHours")}
          action={() => panel.sendIotService("setSupplementTime", { supplementTime: refillHours })}
        />
      </Section>
      <QuietHours {...{ panel, controls }} />
      <DeviceSection panel={panel} hint={`${workText(panel.numbers.workMode)} · ${lastReportText(panel)}`}>
        <CommandButton
          panel={panel}
          variant="ghost"
          busyKey="stopMorning"
          label="停止早安唤醒"
          done="已停止早安唤醒"
          action={() => panel.sendIotService("stopMorning", { enable: 1 })}
        />
      </DeviceSection>
      <WifiSection panel={panel} />
    </Controls>
  );
}

/**
 * A missing mode becomes -1, which no array position matches, so it ends in the waiting text. So
 * does a number past the list, such as 5.
 */
function workText(workMode = -1): string {
  const label = WORK_MODES[workMode];
  return label ? `当前模式 ${label}` : "等待工作模式";
}
