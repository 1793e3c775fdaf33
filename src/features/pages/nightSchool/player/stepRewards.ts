import { taskDay } from "@/core/days";
import { asListOf, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { earnEnergy } from "@/features/user/energy/energyAccount";
import { kv } from "@/platform/kv";
import type { RewardedGate } from "./types";

/** What a step pays, and how the ledger calls it. */
export const NIGHT_SCHOOL_STEP_REWARDS: Readonly<Record<RewardedGate, { energy: number; label: string }>> = {
  data_beat: { energy: 1, label: "看懂发现" },
  lab_hypothesis: { energy: 2, label: "选定原因" },
  lab_prescription: { energy: 1, label: "确认练习" },
  homework: { energy: 2, label: "完成练习" },
  lab_seed: { energy: 1, label: "种下梦种" },
  class_corner: { energy: 1, label: "同班互动" },
};

const MOST_CLAIMS = 80;

const claimedSteps = createStoredState<readonly string[]>({
  key: "night_school_step_rewards_v1",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => asListOf(stored, asText),
});

/** Pays each step once a day; answers what it paid. */
export async function claimNightSchoolStepReward(gate: RewardedGate, day = taskDay()): Promise<number> {
  const { energy, label } = NIGHT_SCHOOL_STEP_REWARDS[gate];
  const sourceId = `${day}:${gate}`;
  if ((await claimedSteps.load()).includes(sourceId)) return 0;
  // Paid before it is noted: the same claim is never paid twice.
  await earnEnergy(energy, `Velmo夜校 · ${label}`, { claimType: "night_school_step", sourceId });
  await claimedSteps.change((claims) => [...claims, sourceId].slice(-MOST_CLAIMS));
  return energy;
}
