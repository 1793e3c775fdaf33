/*
 * Loads devices, wake targets, wake schedule and the server's plan together, then keeps the
 * schedule fresh while a change is under way. The sheet gets the loaded data along with `change`
 * and `reload`. Changes are allowed only against `confirmedPlan`, the server's plan once it is
 * matched with the one in the local store. Answers that arrive after the sheet is hidden, the
 * scope has changed or a newer load has begun are dropped.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { fetchCbtiCurrent } from "@/features/mind/cbti/api/cbtiClient";
import {
  type CbtiWakeCandidate,
  type CbtiWakeSchedule,
  configureCbtiWake,
  fetchCbtiWakeCandidates,
  fetchCbtiWakeSchedule,
} from "@/features/mind/cbti/api/wakeClient";
import { type CbtiDeviceCandidate, loadCbtiDeviceCandidates } from "@/features/mind/cbti/deviceCandidates";
import { samePlanCycle } from "@/features/mind/cbti/store/pendingWrites";
import { getCbtiPlanScopeKey } from "@/features/mind/cbti/store/planStore";
import type { CbtiPlan } from "@/features/mind/cbti/types";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { alert } from "@/platform/alert";
import { usePlanScope } from "../usePlanScope";
import { isWakeUnderWay, wakeErrorText } from "./wakeTexts";

const POLL_MS = 5000;

interface Loaded {
  devices: CbtiDeviceCandidate[];
  wakeCandidates: CbtiWakeCandidate[];
  schedule: CbtiWakeSchedule | null;
  /** The plan as the server has it now: a change names its version. */
  serverPlan: CbtiPlan | null;
  hasFailed: boolean;
}
const NOTHING: Loaded = { devices: [], wakeCandidates: [], schedule: null, serverPlan: null, hasFailed: false };

async function load(): Promise<Loaded> {
  // The device list signals failure by throwing, which becomes null here; the other three are
  // judged by their `ok`.
  const [devices, wake, schedule, current] = await Promise.all([
    loadCbtiDeviceCandidates().catch(() => null),
    fetchCbtiWakeCandidates(),
    fetchCbtiWakeSchedule(),
    fetchCbtiCurrent(),
  ]);
  // Without devices the rest is dropped too, even where it was answered.
  if (!devices) return { ...NOTHING, hasFailed: true };
  // A partial answer is still shown, but without `serverPlan`. That leaves `confirmedPlan` null,
  // so nothing can be changed until a whole load succeeds.
  const isWhole = wake.ok && schedule.ok && current.ok;
  return {
    devices,
    wakeCandidates: wake.ok ? wake.data.candidates.filter(({ state }) => state === "verified") : [],
    schedule: schedule.ok ? schedule.data : null,
    serverPlan: isWhole ? current.data.plan : null,
    hasFailed: !isWhole,
  };
}

/** What the server knows of the account's devices, and the wake alarm that one of them keeps for the plan. */
export function useCapabilities(visible: boolean) {
  const scope = usePlanScope();
  const plan = useCbtiState(({ current }) => current?.plan ?? null);
  const [attempt, setAttempt] = useState(0);
  const [isLoading, setLoading] = useState(true);
  const [loaded, setLoaded] = useState(NOTHING);
  const [isChanging, setChanging] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: anew for each plan and attempt
  useEffect(() => {
    if (!visible) return;
    // Belongs to this run alone: a slow answer to an earlier attempt finds its own flag set and
    // can't overwrite the newer one.
    let isOver = false;
    setLoading(true);
    setLoaded(NOTHING);
    void load().then((found) => {
      if (isOver) return;
      setLoaded(found);
      setLoading(false);
    });
    return () => {
      isOver = true;
    };
  }, [visible, scope, attempt]);

  // Replaces the schedule only; devices, targets and plan stay as loaded.
  const hold = (schedule: CbtiWakeSchedule) => setLoaded((held) => ({ ...held, schedule }));
  const { schedule, serverPlan } = loaded;
  const poll = useEffectEvent(async (isOver: () => boolean) => {
    const answer = await fetchCbtiWakeSchedule();
    if (isOver() || !answer.ok || !answer.data || answer.data.id !== schedule?.id) return;
    // An older version may arrive late and is ignored. Holding version 4, an answer with 3 is
    // dropped, while another 4 is taken, since its status may have moved on.
    if (answer.data.version >= schedule.version) hold(answer.data);
  });
  // Polling pauses during a change, so that an answer asked for before it can't replace the result
  // of the change.
  const isPolling = visible && !isChanging && isWakeUnderWay(schedule);
  useEffect(() => {
    if (!isPolling) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isOver = false;
    // Each wait begins after the previous answer, so requests don't pile up on a slow network.
    // Clearing the timer can't stop a request already sent, hence the flag as well.
    const wait = () => {
      timer = setTimeout(async () => {
        await poll(() => isOver);
        if (!isOver) wait();
      }, POLL_MS);
    };
    wait();
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [isPolling]);

  // The server's copy is used, not the local one, because its version goes into the request.
  const confirmedPlan = samePlanCycle(serverPlan, plan) ? serverPlan : null;

  /** With a device the plan's wake time goes there, without one it leaves. */
  async function change(device: CbtiWakeCandidate | null) {
    if (!confirmedPlan) return;
    // The request names the plan version and schedule version the user was looking at. Enabling
    // also sends `takeoverConfirmed`, so a caller must have asked the user before it passes a
    // device.
    const { planId, cycleId, version } = confirmedPlan;
    setChanging(true);
    const answer = await configureCbtiWake({
      planId,
      cycleId: cycleId ?? 1,
      expectedRevision: version,
      ...(schedule && { expectedScheduleVersion: schedule.version }),
      enabled: device !== null,
      ...(device && {
        takeoverConfirmed: true,
        expectedDeviceConfigHash: device.configHash,
        target: device.target,
      }),
    });
    setChanging(false);
    // The user may have moved to another plan scope meanwhile: the answer then belongs to the old
    // one and is neither stored nor reported. The loading state is ended before this check, so the
    // buttons are freed in either case.
    if (getCbtiPlanScopeKey() !== scope) return;
    if (answer.ok) hold(answer.data);
    else alert("暂时没有完成", wakeErrorText(answer.error, device !== null));
  }

  return { ...loaded, confirmedPlan, isLoading, isChanging, change, reload: () => setAttempt((count) => count + 1) };
}

export type Capabilities = ReturnType<typeof useCapabilities>;
