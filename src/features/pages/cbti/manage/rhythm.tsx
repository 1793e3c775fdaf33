/*
 * The settings that change how a running plan goes: wake time, pause, track and night prompts, and
 * beside them the user's worry time. The plan blocks read the plan, return null where its state
 * doesn't allow them, and send changes through `run`, whose `running` name tells which button is
 * busy. The worry time needs no plan: it is read from and written to the local UI state.
 */
import { useRef, useState } from "react";
import { updateCbtiUi } from "@/features/mind/cbti/store/planStore";
import type { CbtiPlan } from "@/features/mind/cbti/types";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { PAUSE_KEEP_WINDOW_DAYS, PAUSE_MAX_DAYS } from "@/features/user/planMode/planCalendar";
import { canRequestFullTrack, WAKE_ANCHOR_MAX, WAKE_ANCHOR_MIN } from "@/features/user/planMode/planEntryRules";
import { Button, showToast } from "@/ui";
import { HmStepper } from "../form/formControls";
import { Deed, Quiet, Section, SwitchLine } from "./pieces";
import type { PlanActions } from "./usePlanActions";

export interface SectionProps {
  plan: CbtiPlan;
  actions: PlanActions;
}

/**
 * A paused plan is open but not running: its wake time and night prompts can still be set, while
 * pausing and changing track are not offered.
 */
const isRunning = ({ status }: CbtiPlan) => status === "active" || status === "baseline";
const isOpen = (plan: CbtiPlan) => isRunning(plan) || plan.status === "paused";

export function WakeTime({ plan, actions: { run, running } }: SectionProps) {
  // The stepper takes its first value once, at mount. With 07:00 in force and 07:30 pending it
  // starts at 07:30 and shows no button; moved to 07:45 it offers "改为 07:45", until the plan
  // itself carries 07:45 as pending.
  const { wakeAnchor, pendingWakeAnchor } = plan;
  // The wake time changes once a week: beginning with the old time would offer what the server refuses.
  const [anchor, setAnchor] = useState(pendingWakeAnchor ?? wakeAnchor);
  // This return has to stay below `useState`: React needs the same hooks in each render, whatever
  // the plan's status.
  if (!isOpen(plan)) return null;
  const hint = pendingWakeAnchor
    ? `已改为 ${pendingWakeAnchor}，下次结算生效。`
    : "每个结算周最多调一次，下次结算生效，会影响窗口。";
  return (
    <Section title="起床时间" hint={hint}>
      <HmStepper value={anchor} onChange={setAnchor} min={WAKE_ANCHOR_MIN} max={WAKE_ANCHOR_MAX} />
      {anchor !== (pendingWakeAnchor ?? wakeAnchor) ? (
        <Button
          label={`改为 ${anchor}`}
          variant="secondary"
          loading={running === "set_wake_anchor"}
          onPress={() => void run({ action: "set_wake_anchor", wakeAnchor: anchor })}
        />
      ) : null}
    </Section>
  );
}

export function Pause({ plan, actions: { run, running } }: SectionProps) {
  if (!isRunning(plan)) return null;
  // Without a window there is nothing to record anew.
  const hint = plan.earliestBedTime
    ? `最长 ${PAUSE_MAX_DAYS} 天。${PAUSE_KEEP_WINDOW_DAYS} 天内恢复沿用原窗口，更久先重做 3 晚基线。`
    : `${PAUSE_MAX_DAYS} 天内恢复就接着来，更久就从第一周重新开始。`;
  return (
    <Deed title="暂停" hint={hint}>
      <Quiet label="暂停计划" loading={running === "pause"} onPress={() => void run({ action: "pause" })} />
    </Deed>
  );
}

export function Track({ plan, actions: { run, running } }: SectionProps) {
  const { track, status, safetyFlags, isiBaseline, essBaseline, pendingTrack } = plan;
  // Going gentler is open during the baseline too, while the way back to the full track below asks
  // for an active plan.
  if (track === "full" && isRunning(plan)) {
    return (
      <Deed title="换温和一点的方式" hint="随时可换，立即生效。">
        <Quiet
          label="换温和轨"
          loading={running === "switch_gentle"}
          onPress={() => void run({ action: "switch_gentle", reason: "user" })}
        />
      </Deed>
    );
  }
  // The rules judge by the baseline scores and the safety flags; a plan that doesn't pass sees no
  // button rather than one that fails.
  const mayAsk = canRequestFullTrack({ safetyFlags, isi: isiBaseline, ess: essBaseline });
  if (track !== "gentle" || status !== "active" || !mayAsk) return null;
  // The request waits for the next settlement, so until then the button stays, disabled, as the
  // sign that it was made.
  const isAsked = pendingTrack === "full";
  return (
    <Deed title="申请完整轨" hint="下次结算时生效。">
      <Quiet
        label={isAsked ? "已申请，下次结算生效" : "申请完整轨"}
        disabled={isAsked}
        loading={running === "request_full"}
        onPress={() => void run({ action: "request_full" })}
      />
    </Deed>
  );
}

const WATCHING = ["radar", "qel_ib", "qel_iswb"];

export function NightPrompts({ plan, actions: { run, running } }: SectionProps) {
  // With nothing stored, prompts are on but silent: the first switch shows off, the second on.
  const { promptsOff = false, soundAllowed = false, promptsAutoDisabled, promptsQualified } = plan.nightPrefs;
  if (!isOpen(plan) || !plan.devices.some(({ kind }) => WATCHING.includes(kind))) return null;
  const judged = promptsQualified ? "设备估计已和你的日记核对过。" : "基线周先核对设备估计，达标后才会有声提醒。";
  // Both switches send the same action, so `running` can't tell them apart and both are locked
  // while either is sent.
  const isSending = running === "update_night_prefs";
  return (
    <Section title="夜里离床提醒" hint={promptsAutoDisabled ? "提醒不够准，已自动关闭，只做打点。" : judged}>
      <SwitchLine
        label="关闭离床提醒"
        value={promptsOff}
        disabled={isSending}
        onChange={(value) => void run({ action: "update_night_prefs", promptsOff: value })}
      />
      <SwitchLine
        label="只要静默提醒"
        value={!soundAllowed}
        disabled={isSending}
        onChange={(value) => void run({ action: "update_night_prefs", soundAllowed: !value })}
      />
    </Section>
  );
}

export function WorryTime() {
  const worryTime = useCbtiState(({ ui }) => ui.worryTime);
  // The last time known to be saved. With 19:00 kept and 20:00 refused, 19:00 is written back; a
  // ref will do, since nothing is drawn from it.
  const kept = useRef(worryTime);

  /** What a full phone couldn't keep doesn't stay on the screen. */
  async function set(time: string | null) {
    if (await updateCbtiUi({ worryTime: time })) {
      kept.current = time;
      return;
    }
    void updateCbtiUi({ worryTime: kept.current });
    showToast("没有保存成功，请再试一次");
  }
  return (
    <Section title="担心时间" hint="每天 15 分钟，把担心写下来，睡前就不用再想。">
      <HmStepper value={worryTime} placeholder="19:00" onChange={(time) => void set(time)} />
      {worryTime ? <Quiet label="不设" onPress={() => void set(null)} /> : null}
    </Section>
  );
}
