/*
 * Joins the sleep, heat, pressure and settings tabs of the lumbar mattress under one layout. All
 * tabs share one set of controls, so a side chosen in one is the side in the others. Every change
 * of side goes through `turnTo`, which clears the choices that belong to a single sleeper.
 * Commands leave only through the buttons, by way of `panel`.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { Spacing } from "@/ui";
import { QelMattressHome } from "../home/QelMattressHome";
import { QelNightSleepCard } from "../home/QelNightSleepCard";
import { QEL_AIRBAG_MODES } from "../qel/commandTables";
import { AirSleepTab, PressureTab } from "./AirTabs";
import { DeviceSection, WifiSection } from "./commonSections";
import { Choice, CommandButton, Controls, Hint, Section, Stepper } from "./controls";
import { HeatControls } from "./HeatControls";
import { ISWB_START, type IswbTabProps, readIswb } from "./mattressValues";
import { type LayoutProps, SIDES } from "./types";
import { useControls } from "./useControls";

/** Each side has a pressure and a warmth of its own: what was chosen for one sleeper never reaches the other. */
const turnTo = (side: number) => ({ side, pressure: undefined, heatOn: undefined, heatLevel: undefined });

/**
 * Uses `turnTo` though this tab shows neither pressure nor warmth: the side is shared, and the
 * other tabs would keep the last sleeper's choices.
 */
const SleepTab = ({ panel, controls: { values, change } }: IswbTabProps) => (
  <AirSleepTab
    {...{ panel, values, change }}
    hint="气囊缓慢起伏，帮助入睡。时长为 0 即停止。"
    modes={QEL_AIRBAG_MODES}
    onSide={(side) => change(turnTo(side))}
  />
);

function HeatTab({ panel, controls: { values, change, isKnown } }: IswbTabProps) {
  const { side, heatOn, heatLevel } = values;
  const { heatTempL, heatTempR } = panel.numbers;
  // Side 1 reads the right sensor and any other value the left. The caption picks its label by the
  // same test when no temperature is reported.
  const warmth = side === 1 ? heatTempR : heatTempL;
  // The switch goes out as 1 or 0 together with the level, so saving with heating off still sends
  // a level.
  return (
    <Controls>
      <Choice label="床侧" options={SIDES} value={side} onChange={(value) => change(turnTo(value))} />
      <HeatControls
        {...{ panel, values, change }}
        isKnown={isKnown("heatOn")}
        title="床面加热"
        caption={warmth === undefined ? SIDES[side === 1 ? 1 : 0].label : `当前 ${warmth}°C`}
        service="setHeat"
        params={{ bedSide: side, enable: heatOn ? 1 : 0, level: heatLevel }}
      />
    </Controls>
  );
}

/**
 * This bed's `setPressure` counts places from one, while sides count from zero. Side 1 is shown as
 * place 2 and sent as `num` 2; `onPlace` takes the one off again before storing it. Dropping
 * either half of the shift would address the wrong side.
 */
const AirTab = ({ panel, controls: { values, change, isKnown } }: IswbTabProps) => (
  <PressureTab
    {...{ panel, values, change }}
    places={SIDES.map(({ value, label }) => ({ value: value + 1, label }))}
    place={values.side + 1}
    onPlace={(place) => change(turnTo(place - 1))}
    range={{ min: 800, max: 12_000 }}
    isKnown={isKnown("pressure")}
  />
);

function MoreTab({ panel, controls: { values, change, isKnown } }: IswbTabProps) {
  // `maxPressure` belongs to the whole bed: its command names no side, and `turnTo` leaves it
  // alone.
  const { side, maxPressure } = values;
  // Returns the button's action instead of sending at once, as it is called while drawing. Action
  // 0 stores the side's present pressure and 1 brings the stored one back.
  const memory = (action: number) => () => panel.sendIotService("setMemoryPressure", { bedSide: side, action });
  // Both memory buttons use one service but have busy keys of their own, so that the running one
  // can be told from the other.
  return (
    <Controls>
      <Section title="助眠最高气压">
        <Stepper
          label="最高气压"
          value={maxPressure}
          {...{ min: 6000, max: 12_000, step: 200, unit: "Pa" }}
          disabled={panel.busyKey !== null}
          onChange={(value) => change({ maxPressure: value })}
        />
        <CommandButton
          panel={panel}
          busyKey="setSleepMaxPressure"
          label="保存最高气压"
          done="已保存最高气压"
          isKnown={isKnown("maxPressure")}
          action={() => panel.sendIotService("setSleepMaxPressure", { sleepMaxPressure: maxPressure })}
        />
      </Section>
      <Section title="记忆气压">
        <Choice label="床侧" options={SIDES} value={side} onChange={(value) => change(turnTo(value))} />
        <Hint text="点“恢复”后，气囊会马上充气或放气。" />
        <View style={styles.pair}>
          <View style={styles.half}>
            <CommandButton
              panel={panel}
              variant="secondary"
              busyKey="mem-save"
              label="保存"
              done="已保存记忆气压"
              action={memory(0)}
            />
          </View>
          <View style={styles.half}>
            <CommandButton
              panel={panel}
              variant="secondary"
              busyKey="mem-restore"
              label="恢复"
              done="已恢复记忆气压"
              action={memory(1)}
            />
          </View>
        </View>
      </Section>
      <DeviceSection panel={panel} />
      <WifiSection panel={panel} />
    </Controls>
  );
}

/**
 * A tab name that is not a key here falls through to the night's sleep card.
 */
const TABS = { sleep: SleepTab, heat: HeatTab, air: AirTab, more: MoreTab };

/** The mattress with lumbar support. */
export function IswbLayout({ panel, home }: LayoutProps) {
  const [tab, setTab] = useState("sleep");
  // Held here and not in a tab, since a tab is unmounted when another opens and would lose what
  // was chosen.
  const controls = useControls(ISWB_START, (values) => readIswb(panel.numbers, values));
  const Tab = TABS[tab as keyof typeof TABS];
  return (
    <QelMattressHome {...home} kind="qel-iswb" tab={tab} onTab={setTab}>
      {Tab ? <Tab {...{ panel, controls }} /> : <QelNightSleepCard sn={panel.sn} />}
    </QelMattressHome>
  );
}

/**
 * Equal flex gives both memory buttons the same width, whatever their labels.
 */
const styles = StyleSheet.create({
  pair: { flexDirection: "row", gap: Spacing.sm },
  half: { flex: 1 },
});
