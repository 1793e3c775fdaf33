/*
 * Joins the tabs of the motor mattress under one layout. The layout reads the bed's reports and
 * the user's choices into one set of controls and hands it to whichever tab is open. Tabs write
 * back through `change` and send their commands through `panel`. Because the controls live above
 * the tabs, choices outlast a switch from one tab to another.
 */
import { useState } from "react";
import { SwitchRow } from "@/ui";
import { QelMattressHome } from "../home/QelMattressHome";
import { QelNightSleepCard } from "../home/QelNightSleepCard";
import { IB_AIRBAG_ZONES, IB_SLEEP_AIRBAG_MODES, IB_SNORE_HEIGHTS, SNORE_SENSITIVITY } from "../qel/commandTables";
import { AirSleepTab, PressureTab } from "./AirTabs";
import { Choice, CommandButton, Controls } from "./controls";
import { IbMore } from "./IbMore";
import { IB_START, type IbTabProps, readIb, snoreOfSide } from "./mattressValues";
import { PoseTab } from "./PoseTab";
import { type LayoutProps, SIDES } from "./types";
import { useControls } from "./useControls";

const SleepTab = ({ panel, controls: { values, change } }: IbTabProps) => (
  <AirSleepTab
    {...{ panel, values, change }}
    hint="曲线、助眠、深睡、海浪为气囊律动。时长为 0 即停止。"
    modes={IB_SLEEP_AIRBAG_MODES}
    onSide={(side) => change({ side })}
  />
);

/**
 * `Choice` wants `value`, while the zone table names it `num`; the number itself goes out
 * unchanged in `setPressure`.
 */
const ZONES = IB_AIRBAG_ZONES.map(({ num, label }) => ({ value: num, label }));

/**
 * A new zone clears the pressure in the same change. Otherwise the pressure picked for the last
 * zone could be sent to this one.
 */
const AirTab = ({ panel, controls: { values, change, isKnown } }: IbTabProps) => (
  <PressureTab
    {...{ panel, values, change }}
    places={ZONES}
    place={values.zone}
    onPlace={(zone) => change({ zone, pressure: undefined })}
    range={{ min: panel.numbers.minPressure ?? 1000, max: panel.numbers.maxPressure ?? 8000 }}
    isKnown={isKnown("pressure")}
  />
);

function SnoreTab({ panel, controls: { values, change, isKnown } }: IbTabProps) {
  const { snoreOn, sensitivity, snoreSide, snoreHeight } = values;
  // All four settings travel in one message, so saving the switch also sends sensitivity, side and
  // height as they stand.
  const send = () =>
    panel.sendIotService("setSnoreStatus", {
      status: snoreOn ? 1 : 0,
      sensitivity,
      bedSide: snoreSide,
      height: snoreHeight,
    });
  // Choosing a side also brings in the snore values `snoreOfSide` finds for it, spread after
  // `snoreSide` in a single change.
  return (
    <Controls>
      <SwitchRow
        title="夜间止鼾"
        caption="检测到鼾声时，床头会缓慢调节高度"
        value={snoreOn}
        disabled={panel.busyKey !== null}
        onChange={(isOn) => change({ snoreOn: isOn })}
      />
      <Choice
        label="灵敏度"
        options={SNORE_SENSITIVITY}
        value={sensitivity}
        onChange={(value) => change({ sensitivity: value })}
      />
      <Choice
        label="床侧"
        options={SIDES}
        value={snoreSide}
        onChange={(side) => change({ snoreSide: side, ...snoreOfSide(panel.numbers, side) })}
      />
      <Choice
        label="止鼾姿态"
        options={IB_SNORE_HEIGHTS}
        value={snoreHeight}
        onChange={(height) => change({ snoreHeight: Number(height) })}
      />
      <CommandButton
        panel={panel}
        busyKey="setSnoreStatus"
        label="保存止鼾"
        done="已保存止鼾"
        isKnown={isKnown("snoreOn")}
        notKnown="床垫没有告诉我们止鼾开没开，请先拨好「夜间止鼾」再保存"
        action={send}
      />
    </Controls>
  );
}

/**
 * The keys are the tab names that the home view hands to `onTab`.
 */
const TABS = { pose: PoseTab, sleep: SleepTab, snore: SnoreTab, air: AirTab, more: IbMore };

/** The mattress with motors and eight airbags. */
export function IbLayout({ panel, home }: LayoutProps) {
  const [tab, setTab] = useState("pose");
  const controls = useControls(IB_START, (values) => readIb(panel.numbers, panel.state, values));
  // The cast hides that the lookup may find nothing. A tab name without an entry gives undefined,
  // and the night's sleep card is drawn instead.
  const Tab = TABS[tab as keyof typeof TABS];
  return (
    <QelMattressHome {...home} kind="qel-ib" ibZone={String(controls.values.zone)} tab={tab} onTab={setTab}>
      {Tab ? <Tab {...{ panel, controls }} /> : <QelNightSleepCard sn={panel.sn} />}
    </QelMattressHome>
  );
}
