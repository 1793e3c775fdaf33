/*
 * Keeps the four steps of an evening's evidence and works out whether their bonus can be claimed.
 * A finished task or a connected device goes in and a chain comes out; no chain is changed in
 * place. The view for the screen is derived from it, and paying the bonus is left to the caller.
 */
import type { ChainStepId, EvidenceChain, EvidenceChainUI, HomeTaskId } from "./types";

export const CHAIN_BONUS_REWARD = 30;
export const CHAIN_STEP_ORDER: readonly ChainStepId[] = ["device", "wind_down", "sleep_track", "dream_log"];
export const CHAIN_STEP_LABELS: Readonly<Record<ChainStepId, string>> = {
  device: "连接监测",
  wind_down: "睡前放松",
  sleep_track: "入睡记录",
  dream_log: "晨起记梦",
};

/**
 * Several tasks can fulfil one step, and a night's record fulfils two. A task not listed here
 * leaves the chain as it is.
 */
const STEPS_OF_TASK: Partial<Record<HomeTaskId, ChainStepId[]>> = {
  breathing: ["wind_down"],
  meditation: ["wind_down"],
  sound_listen: ["wind_down"],
  early_sleep: ["sleep_track", "device"],
  ring_sync: ["sleep_track", "device"],
  dream_record: ["dream_log"],
};

export const emptyEvidenceChain = (): EvidenceChain => ({
  steps: { device: false, wind_down: false, sleep_track: false, dream_log: false },
  bonusClaimed: false,
});

/** The very chain when nothing is new. */
function withSteps(chain: EvidenceChain, done: readonly ChainStepId[]): EvidenceChain {
  // An empty list also ends here, since every() is true of it. Callers can compare references to
  // see whether anything changed.
  if (done.every((id) => chain.steps[id])) return chain;
  return { ...chain, steps: { ...chain.steps, ...Object.fromEntries(done.map((id) => [id, true])) } };
}

export const applyChainFromTaskEvidence = (chain: EvidenceChain, taskId: HomeTaskId): EvidenceChain =>
  withSteps(chain, STEPS_OF_TASK[taskId] ?? []);
export const applyChainDeviceStep = (chain: EvidenceChain): EvidenceChain => withSteps(chain, ["device"]);

export function toEvidenceChainUI({ steps, bonusClaimed }: EvidenceChain): EvidenceChainUI {
  const completed = CHAIN_STEP_ORDER.filter((id) => steps[id]).length;
  const total = CHAIN_STEP_ORDER.length;
  return {
    steps: CHAIN_STEP_ORDER.map((id) => ({ id, label: CHAIN_STEP_LABELS[id], done: steps[id] })),
    completed,
    total,
    claimable: completed === total && !bonusClaimed,
    claimed: bonusClaimed,
    reward: CHAIN_BONUS_REWARD,
  };
}
