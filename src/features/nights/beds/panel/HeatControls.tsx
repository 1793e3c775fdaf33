/*
 * Draws a heating switch, a level choice and a save button for the lumbar mattress and the pillow.
 * Switch and level only change the caller's values; the button then sends `service` with `params`.
 */
import { SwitchRow } from "@/ui";
import { HEAT_LEVELS } from "../qel/commandTables";
import { Choice, CommandButton } from "./controls";
import type { Panel } from "./types";

interface HeatValues {
  heatOn: boolean;
  heatLevel: number;
}

interface Props {
  panel: Panel;
  values: HeatValues;
  change: (change: Partial<HeatValues>) => void;
  isKnown: boolean;
  title: string;
  caption: string;
  /** The command that warms the bed; `params` go with it. */
  service: string;
  /**
   * Sent untouched, so the caller must build them from the same `values` it passes here, or the
   * bed gets something other than what is shown.
   */
  params: Record<string, number>;
}

/**
 * `service` is also the busy key, which ties the button's busy state to that command.
 */
export function HeatControls({ panel, values, change, isKnown, title, caption, service, params }: Props) {
  const { heatOn, heatLevel } = values;
  return (
    <>
      <SwitchRow
        title={title}
        caption={caption}
        value={heatOn}
        disabled={panel.busyKey !== null}
        onChange={(isOn) => change({ heatOn: isOn })}
      />
      <Choice label="档位" options={HEAT_LEVELS} value={heatLevel} onChange={(value) => change({ heatLevel: value })} />
      <CommandButton
        {...{ panel, isKnown }}
        busyKey={service}
        label="保存加热"
        done="已保存加热"
        action={() => panel.sendIotService(service, params)}
      />
    </>
  );
}
