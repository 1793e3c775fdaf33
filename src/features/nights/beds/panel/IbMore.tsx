/*
 * Lets the user set a timed wake-up and shows the bed's adaptive readings, above the shared device
 * and Wi-Fi sections. The wake-up form edits values held by the layout and sends them as one
 * message on saving. The adaptive lines are read from the panel alone and can't be changed here.
 */
import { SwitchRow, showToast } from "@/ui";
import { formatAdaptive } from "../qel/payloadViews";
import { clockTime, plain } from "../qel/viewFields";
import { DeviceSection, WifiSection } from "./commonSections";
import { Choice, CommandButton, Controls, Hint, Section, Stepper, WeekdayRow } from "./controls";
import { type IbTabProps, wakeUpOfSide } from "./mattressValues";
import { SIDES } from "./types";

function WakeUp({ panel, controls: { values, change, isKnown } }: IbTabProps) {
  const { wakeOn, wakeDays, wakeHour, wakeMinute, wakeSide } = values;
  const disabled = panel.busyKey !== null;
  // With two motors there is one head for both sleepers: the side choice is hidden and side 0 is
  // sent, whatever `wakeSide` holds. An unknown motor count still offers both sides.
  const isOneHead = panel.numbers.motorNum === 2;
  async function send() {
    // `wakeDays` holds a 1 or 0 per day, not day numbers. Switching off needs no day, so only an
    // enabled wake-up is stopped; `false` reports that nothing was sent.
    if (wakeOn && !wakeDays.includes(1)) {
      showToast("请先选择重复日期");
      return false;
    }
    // Day flags come first, then hour and minute: 1,1,1,1,1,0,0 at 7:30 becomes
    // 1,1,1,1,1,0,0,7,30.
    return panel.sendIotService("setRegularTime", {
      weekDayTime: [...wakeDays, wakeHour, wakeMinute],
      enable: wakeOn ? 1 : 0,
      bedSide: isOneHead ? 0 : wakeSide,
    });
  }
  // Choosing a side loads that side's wake-up in the same change, so one side's time isn't saved
  // for the other.
  return (
    <Section title="早安唤醒">
      <Hint text="到点后床头缓缓抬起。工作日默认选中，可改重复日期。" />
      <SwitchRow
        title="定时抬床"
        caption={clockTime(wakeHour, wakeMinute)}
        value={wakeOn}
        disabled={disabled}
        onChange={(isOn) => change({ wakeOn: isOn })}
      />
      {isOneHead ? null : (
        <Choice
          label="床侧"
          options={SIDES}
          value={wakeSide}
          onChange={(side) => change({ wakeSide: side, ...wakeUpOfSide(panel.state, side) })}
        />
      )}
      <Hint text="重复" />
      <WeekdayRow
        days={wakeDays}
        disabled={disabled}
        onToggle={(day) => change({ wakeDays: wakeDays.map((isOn, at) => (at === day ? 1 - isOn : isOn)) })}
      />
      <Hint text="时刻" />
      <Stepper
        label="小时"
        value={wakeHour}
        {...{ disabled, min: 0, max: 23, step: 1, unit: "时" }}
        onChange={(value) => change({ wakeHour: value })}
      />
      <Stepper
        label="分钟"
        value={wakeMinute}
        {...{ disabled, min: 0, max: 59, step: 1, unit: "分" }}
        onChange={(value) => change({ wakeMinute: value })}
      />
      <CommandButton
        panel={panel}
        busyKey="setRegularTime"
        label="保存早安唤醒"
        done={wakeOn ? "已保存早安唤醒" : "已关闭早安唤醒"}
        isKnown={isKnown("wakeOn")}
        action={send}
      />
    </Section>
  );
}

/** When the bed wakes, how it is made, and its place in the network. */
export function IbMore({ panel, controls }: IbTabProps) {
  // The fallbacks match those of the pressure tab's range; change them together.
  const { airbagsNum, motorNum, minPressure = 1000, maxPressure = 8000 } = panel.numbers;
  const [left, right] = [0, 1].map((side) => formatAdaptive(panel.state.adaptive, side));
  return (
    <Controls>
      <WakeUp {...{ panel, controls }} />
      <Section title="自适应">
        <Hint text={`左 ${left} · 右 ${right}`} />
        <Hint text={`气囊 ${plain(airbagsNum)} · 电机 ${plain(motorNum)} · 气压 ${minPressure}–${maxPressure}`} />
      </Section>
      <DeviceSection panel={panel} />
      <WifiSection panel={panel} />
    </Controls>
  );
}
