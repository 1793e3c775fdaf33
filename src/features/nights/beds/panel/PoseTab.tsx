/*
 * Moves the bed's motors, either at once by a preset posture or by single heights that wait for
 * the save button. Both ways end in `move`, which turns heights into `setMotor` calls made through
 * `inOrder`. The posture mark is kept in the shared values and is cleared when a height is changed
 * by hand or a preset fails.
 */
import { IB_MOTOR_PRESETS } from "../qel/commandTables";
import { Choice, CommandButton, Controls, Hint, Section, Stepper } from "./controls";
import type { IbTabProps } from "./mattressValues";
import { HEIGHT_STEP, type Heights, MOTORS, motorSteps } from "./motorHeights";
import { inOrder } from "./useCommands";

/** How head and legs lie. */
export function PoseTab({ panel, controls: { values, change, isChosen } }: IbTabProps) {
  const { numbers, busyKey, sendIotService, runPanelCommand } = panel;
  const { motorNum } = numbers;
  // Two motors mean a single head, so the right head's stepper goes. While the count is unknown,
  // all motors stay.
  const motors = MOTORS.filter(({ name }) => motorNum !== 2 || name !== "headR");

  // Returns a function, so `move(wanted)` can be handed to the button while drawing without moving
  // the bed.
  const move = (heights: Heights) => () =>
    inOrder(motorSteps(heights, motorNum).map((step) => () => sendIotService("setMotor", { ...step })));

  async function take({ key, head, leg, label }: (typeof IB_MOTOR_PRESETS)[number]) {
    const heights = { head, leg, headR: head };
    // Turns true only once `lie` runs. If the panel never starts it, the mark was not set here and
    // must be left alone.
    let isMine = false;
    const lie = () => {
      isMine = true;
      change({ ...heights, posture: key });
      return move(heights)();
    };
    const isDone = await runPanelCommand("setMotor", lie, `已下发「${label}」`);
    // The mark on the posture would say that the bed lies so.
    if (isMine && !isDone) change({ posture: "" });
  }

  /** A motor that the user left alone stays where it is, though a remote control moved it since. */
  const wanted: Heights = Object.fromEntries(
    motors.map(({ name, field }) => [name, isChosen(name) ? values[name] : numbers[field]]),
  );
  // Saving counts as known once one motor has a height; a height of 0 counts, too.
  return (
    <Controls>
      <Hint
        text={`功能床重启后约 40 秒电机校准，期间请勿下发。${motorNum === undefined ? "" : ` 当前 ${motorNum} 电机。`}`}
      />
      <Choice
        label="点一下姿态，床会马上移动"
        options={IB_MOTOR_PRESETS.map(({ key, label }) => ({ value: key, label }))}
        value={values.posture}
        onChange={(key) => void take(IB_MOTOR_PRESETS.find((preset) => preset.key === key)!)}
      />
      <Section title="单独调节">
        {motors.map(({ name, label, most }) => (
          <Stepper
            key={name}
            label={label}
            caption={`${label} ${values[name] ?? "--"}`}
            value={values[name]}
            {...{ min: 0, max: most, step: HEIGHT_STEP }}
            disabled={busyKey !== null}
            onChange={(height) => change({ [name]: height, posture: "" })}
          />
        ))}
        <Hint text="点“保存高度”后，床会移到这里的高度。" />
        <CommandButton
          panel={panel}
          busyKey="setMotor-save"
          label="保存高度"
          done="已保存高度"
          isKnown={Object.values(wanted).some((height) => height !== undefined)}
          action={move(wanted)}
        />
      </Section>
    </Controls>
  );
}
