import { asFlag, asNumberFrom, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { tonightNightDate } from "@/features/play/nightSchool/switches";
import { broughtBy } from "@/features/user/energy/claims";
import { bookEarning } from "@/features/user/energy/energyAccount";
import { kv } from "@/platform/kv";
import type { PressureSmashCounts, PressureSmashSession } from "./types";
import { PRESSURE_SMASH_BREATH_SE } from "./values";

/** The night's mark and the count that it stands for are written in one, or a monster would be counted twice. */
const shared = { storage: kv, follows: "account", notesOn: "pressure_smash" } as const;
const asCount = asNumberFrom(0, 1e9);
const asStress = asNumberFrom(1, 5);

const newSession = (): PressureSmashSession => ({
  nightDate: tonightNightDate(),
  monsterId: null,
  hits: 0,
  stressBefore: null,
  stressAfter: null,
  sealed: false,
  breathDone: false,
  rewardClaimed: false,
  completedAt: null,
  smashCounted: false,
});

function readSession(stored: unknown): PressureSmashSession | undefined {
  const record = asRecord(stored);
  const nightDate = asText(record?.nightDate);
  return record && nightDate
    ? {
        nightDate,
        monsterId: asText(record.monsterId) ?? null,
        hits: asCount(record.hits) ?? 0,
        stressBefore: asStress(record.stressBefore) ?? null,
        stressAfter: asStress(record.stressAfter) ?? null,
        sealed: asFlag(record.sealed) ?? false,
        breathDone: asFlag(record.breathDone) ?? false,
        rewardClaimed: asFlag(record.rewardClaimed) ?? false,
        completedAt: asText(record.completedAt) ?? null,
        smashCounted: asFlag(record.smashCounted) ?? false,
      }
    : undefined;
}

function readCounts(stored: unknown): PressureSmashCounts | undefined {
  const record = asRecord(stored);
  return record && Object.fromEntries(Object.entries(record).map(([id, count]) => [id, asCount(count) ?? 0]));
}

const session = createStoredState<PressureSmashSession>({
  ...shared,
  key: "@dream_academy/pressure_smash_v1",
  empty: newSession,
  decode: readSession,
});

/** For screens, through `useStored`. */
export const pressureSmashCounts = createStoredState<PressureSmashCounts>({
  ...shared,
  key: "@dream_academy/pressure_smash_counts_v1",
  empty: () => ({}),
  decode: readCounts,
});

/** Tonight's record; another night begins with nothing. */
const tonightsOf = (record: PressureSmashSession): PressureSmashSession =>
  record.nightDate === tonightNightDate() ? record : newSession();

type Progress = Partial<Omit<PressureSmashSession, "nightDate">>;
const withProgress = (progress: Progress) => (last: PressureSmashSession) => ({ ...tonightsOf(last), ...progress });

export const loadPressureSmashSession = async (): Promise<PressureSmashSession> => tonightsOf(await session.load());
export const loadPressureSmashCounts = (): Promise<PressureSmashCounts> => pressureSmashCounts.load();

/** Answers whether it was stored. */
export const savePressureSmashProgress = (progress: Progress): Promise<boolean> =>
  session.change(withProgress(progress));

export async function hasCompletedPressureSmashTonight(): Promise<boolean> {
  const { breathDone, completedAt } = await loadPressureSmashSession();
  return breathDone && completedAt !== null;
}

/** Counts the first monster that is sealed in a night. */
export async function recordPressureMonsterSmash(monsterId: string): Promise<void> {
  const scope = captureMemoryScope();
  await Promise.all([session.load(), pressureSmashCounts.load()]);
  if (!isMemoryScopeCurrent(scope) || !session.isLoaded() || tonightsOf(session.get()).smashCounted) return;
  void session.change(withProgress({ monsterId, sealed: true, smashCounted: true }), { waits: true });
  await pressureSmashCounts.change((counts) => ({ ...counts, [monsterId]: (counts[monsterId] ?? 0) + 1 }));
}

export interface SmashReward {
  earned: number;
  alreadyClaimed: boolean;
}

/** Pays the reward, once a night. Null when it could not be stored: a repeat is paid once all the same. */
export async function claimPressureSmashBreathReward(): Promise<SmashReward | null> {
  const scope = captureMemoryScope();
  const { rewardClaimed, nightDate } = await loadPressureSmashSession();
  if (!isMemoryScopeCurrent(scope) || !session.isLoaded()) return null;
  if (rewardClaimed) return { earned: 0, alreadyClaimed: true };
  const claim = { claimType: "dream_pressure_smash", sourceId: nightDate };
  const isPaid = await bookEarning(PRESSURE_SMASH_BREATH_SE, "压力粉碎室 · 呼吸降唤醒", claim);
  if (!isPaid || !isMemoryScopeCurrent(scope)) return null;
  const done = { breathDone: true, rewardClaimed: true, completedAt: new Date().toISOString() };
  // It belongs to the night that was paid, though midnight may have passed.
  const isStored = await session.change((last) => ({
    ...(last.nightDate === nightDate ? last : { ...newSession(), nightDate }),
    ...done,
  }));
  // The user may have been paid for this night on another phone.
  const earned = broughtBy(claim) ?? PRESSURE_SMASH_BREATH_SE;
  return isStored ? { earned, alreadyClaimed: earned === 0 } : null;
}

/** For the developer options. The counts stay. */
export const resetPressureSmashTonightForDebug = (): Promise<boolean> => session.change(newSession);
