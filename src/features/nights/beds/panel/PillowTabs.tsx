/*
 * Joins the pillow's snore, sleep, heat and settings tabs under one layout. The layout merges
 * reports and choices into shared controls, and the open tab edits them and sends commands through
 * `panel`. Tabs are drawn inside a card here, while the night's sleep card stands by itself.
 */
import { useState } from "react";
import { ScreenCard, SwitchRow } from "@/ui";
import { QelIpPillowHome } from "../home/QelIpPillowHome";
import { QelNightSleepCard } from "../home/QelNightSleepCard";
import { AI_SLEEP_STALLS, IP_SNORE_MODES, SNORE_SENSITIVITY } from "../qel/commandTables";
import { Choice, CommandButton, Controls, Hint, Stepper } from "./controls";
import { HeatControls } from "./HeatControls";
import { PillowMore } from "./PillowMore";
import { PILLOW_START, type PillowTabProps, readPillow } from "./pillowValues";
import type { LayoutProps } from "./types";
import { inOrder } from "./useCommands";
import { useControls } from "./useControls";

/** How long the airbags stay low and high, in seconds. */
const SWELL = { sleepLowTime: 3, sleepHeightTime: 3 };

function SnoreTab({ panel, controls: { values, change, isKnown } }: PillowTabProps) {
  const { snoreOn, sensitivity, rhythm } = values;
  // The pillow takes the switch and the sensitivity as two services, so one save makes two calls.
  // They are passed as functions so that `inOrder` decides when each starts; calling them here
  // would send both at once.
  const save = () =>
    inOrder([
      () => panel.sendIotService("setSnoreStatus", { snoreStatus: snoreOn ? 1 : 0 }),
      () => panel.sendIotService("setSnoreSensitivity", { snoreSensitivity: sensitivity, snoreMode: rhythm }),
    ]);
  // The caption follows the status the pillow reported, the switch what the user chose. The two
  // may differ until the choice is saved and reported back.
  return (
    <Controls>
      <SwitchRow
        title="夜间止鼾"
        caption={panel.numbers.snoreStatus === 1 ? "枕头正在监听鼾声" : "关闭后不再自动调节气囊"}
        value={snoreOn}
        disabled={panel.busyKey !== null}
        onChange={(isOn) => change({ snoreOn: isOn })}
      />
      <Choice
        label="气囊节奏"
        options={IP_SNORE_MODES}
        value={rhythm}
        onChange={(value) => change({ rhythm: value })}
      />
      <Choice
        label="灵敏度"
        options={SNORE_SENSITIVITY}
        value={sensitivity}
        onChange={(value) => change({ sensitivity: value })}
      />
      <CommandButton
        panel={panel}
        busyKey="setSnoreStatus"
        label="保存止鼾"
        done="已保存止鼾"
        isKnown={isKnown("snoreOn")}
        action={save}
      />
    </Controls>
  );
}

function SleepTab({ panel, controls: { values, change } }: PillowTabProps) {
  const { stall, sleepMinutes } = values;
  // A duration of 0 is the stop command, not a missing value: the button then reads 停止助眠 and still
  // sends `setAiSleep`. With 5 minutes it reads 开始助眠.
  const verb = sleepMinutes === 0 ? "停止" : "开始";
  return (
    <Controls>
      <Hint text="气囊缓慢起伏，帮助入睡。时长为 0 即停止。" />
      <Choice label="起伏强度" options={AI_SLEEP_STALLS} value={stall} onChange={(value) => change({ stall: value })} />
      <Stepper
        label="时长"
        value={sleepMinutes}
        {...{ min: 0, max: 60, step: 5, unit: "分钟" }}
        disabled={panel.busyKey !== null}
        onChange={(value) => change({ sleepMinutes: value })}
      />
      <CommandButton
        panel={panel}
        busyKey="setAiSleep"
        label={`${verb}助眠`}
        done={`已${verb}助眠`}
        action={() => panel.sendIotService("setAiSleep", { sleepStall: stall, duration: sleepMinutes, ...SWELL })}
      />
    </Controls>
  );
}

function HeatTab({ panel, controls: { values, change, isKnown } }: PillowTabProps) {
  const { heatOn, heatLevel } = values;
  // Compared with undefined below, so a reading of 0 would still be shown as a temperature.
  const { heatingTemp } = panel.numbers;
  // The pillow warms as one surface: unlike the mattress command, the parameters name no side.
  return (
    <Controls>
      <HeatControls
        {...{ panel, values, change }}
        isKnown={isKnown("heatOn")}
        title="枕面加热"
        caption={heatingTemp === undefined ? "打开后枕面缓慢升温" : `当前 ${heatingTemp}°C`}
        service="setHeating"
        params={{ heatingStatus: heatOn ? 1 : 0, heatingLevel: heatLevel }}
      />
    </Controls>
  );
}

/**
 * The keys must match the tab names of the pillow's home view; any other name shows the night's
 * sleep card.
 */
const TABS = { snore: SnoreTab, sleep: SleepTab, heat: HeatTab, more: PillowMore };

export function PillowLayout({ panel, home }: LayoutProps) {
  const [tab, setTab] = useState("snore");
  // One set of controls for all tabs, kept here so that unsaved choices survive a switch of tab.
  const controls = useControls(PILLOW_START, (values) => readPillow(panel.numbers, values));
  const Tab = TABS[tab as keyof typeof TABS];
  return (
    <QelIpPillowHome {...home} sleep={panel.numbers} tab={tab} onTab={setTab}>
      {Tab ? (
        <ScreenCard>
          <Tab {...{ panel, controls }} />
        </ScreenCard>
      ) : (
        <QelNightSleepCard sn={panel.sn} />
      )}
    </QelIpPillowHome>
  );
}
