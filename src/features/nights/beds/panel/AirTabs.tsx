/*
 * Draws the falling-asleep form and the pressure form that both mattress layouts reuse, each
 * passing in its own modes, places and range. Neither form keeps state: choices go up through
 * `change`, `onSide` or `onPlace` and come back as props. Nothing reaches the bed until the
 * command button runs its action.
 */
import { clampPressure, QEL_AIRBAG_MODE_LABEL } from "../qel/commandTables";
import { Choice, CommandButton, Controls, Hint, Stepper } from "./controls";
import type { AirTabProps } from "./mattressValues";
import { SIDES } from "./types";

interface SleepProps extends AirTabProps {
  hint: string;
  modes: readonly { value: number; label: string }[];
  /**
   * Kept apart from `change` because a bed may have to drop other values along with the side, as
   * the lumbar mattress does.
   */
  onSide: (side: number) => void;
}

/** What the airbags do while somebody falls asleep. */
export function AirSleepTab({ panel, values, change, hint, modes, onSide }: SleepProps) {
  const { side, airMode, airMinutes } = values;
  // Serves as the button's label and, after 已, as its success text. With 0 minutes and a mode that
  // has no label it reads 停止助眠.
  const command = `${airMinutes === 0 ? "停止" : "开始"}${QEL_AIRBAG_MODE_LABEL[airMode] ?? "助眠"}`;
  return (
    <Controls>
      <Hint text={hint} />
      <Choice label="床侧" options={SIDES} value={side} onChange={onSide} />
      <Choice label="模式" options={modes} value={airMode} onChange={(value) => change({ airMode: value })} />
      <Stepper
        label="时长"
        value={airMinutes}
        {...{ min: 0, max: 180, step: 5, unit: "分钟" }}
        disabled={panel.busyKey !== null}
        onChange={(value) => change({ airMinutes: value })}
      />
      <CommandButton
        panel={panel}
        busyKey="setAirbagsMode"
        label={command}
        done={`已${command}`}
        action={() => panel.sendIotService("setAirbagsMode", { bedSide: side, mode: airMode, duration: airMinutes })}
      />
    </Controls>
  );
}

interface PressureProps extends AirTabProps {
  /** The airbags to choose from, by the numbers that commands name. */
  places: readonly { value: number; label: string }[];
  place: number;
  onPlace: (place: number) => void;
  range: { min: number; max: number };
  isKnown: boolean;
}

/**
 * Shared by the clamp and the stepper; two different steps would let them disagree.
 */
const STEP = 200;

export function PressureTab({ panel, values, change, places, place, onPlace, range, isKnown }: PressureProps) {
  // The clamped number is both shown and sent, so the command carries what the user reads.
  const pressure = clampPressure(values.pressure, range.min, range.max, STEP);
  return (
    <Controls>
      <Choice options={places} value={place} onChange={onPlace} />
      <Stepper
        label="气压"
        value={pressure}
        {...{ ...range, step: STEP, unit: "Pa" }}
        disabled={panel.busyKey !== null}
        onChange={(value) => change({ pressure: value })}
      />
      <Hint text="点“调节气压”后，气囊会马上充气或放气。" />
      <CommandButton
        {...{ panel, isKnown }}
        busyKey="setPressure"
        label="调节气压"
        done="已调节气压"
        action={() => panel.sendIotService("setPressure", { num: place, pressure })}
      />
    </Controls>
  );
}
