import { createStoredState } from "@/core/storedState";
import { localClock } from "@/core/time";
import { kv } from "@/platform/kv";
import { rankImagery, withKeepsake } from "./profileRules";
import { defaultStandinProfile, readMissions, readReports, readStandinProfile } from "./readStandin";
import type { StandinMission, StandinProfile, StandinReport } from "./types";

export const MOST_MISSIONS = 30;
export const MOST_REPORTS = 50;

/**
 * The three stores are written together: a change of one that waits goes with the next of another, so that no letter is
 * there without its mission's end.
 */
const shared = { storage: kv, follows: "account", syncDomain: "standin", notesOn: "standin" } as const;

/** For screens, through `useStored`, as the two lists below: the newest stands first. */
export const standinProfile = createStoredState<StandinProfile>({
  ...shared,
  key: "@velmo_dreamStandin_profile",
  empty: () => defaultStandinProfile,
  decode: readStandinProfile,
});
export const standinMissions = createStoredState<readonly StandinMission[]>({
  ...shared,
  key: "@velmo_dreamStandin_missions",
  empty: () => [],
  decode: readMissions,
});
export const standinReports = createStoredState<readonly StandinReport[]>({
  ...shared,
  key: "@velmo_dreamStandin_reports",
  empty: () => [],
  decode: readReports,
});

/** Answers whether all of it could be read. */
export async function loadDreamStandin(): Promise<boolean> {
  const stores = [standinProfile, standinMissions, standinReports];
  await Promise.all(stores.map((store) => store.load()));
  return stores.every((store) => store.isLoaded());
}

interface StandinChange {
  profile?: (profile: StandinProfile) => StandinProfile;
  reports?: (reports: readonly StandinReport[]) => readonly StandinReport[];
  missions: (missions: readonly StandinMission[]) => readonly StandinMission[];
}

/** All of it or nothing reaches the phone's storage. Only once everything is loaded; `missions` answers a new list. */
export function changeStandin({ profile, reports, missions }: StandinChange, push = true): Promise<boolean> {
  if (profile) void standinProfile.change(profile, { push, waits: true });
  if (reports) void standinReports.change((list) => reports(list).slice(0, MOST_REPORTS), { push, waits: true });
  return standinMissions.change((list) => missions(list).slice(0, MOST_MISSIONS), { push });
}

/** Changes a record in its place; does nothing where the record is not known, or no longer. */
const patched =
  <T extends { id: string }>(id: string, patch: Partial<T>) =>
  (list: readonly T[]): readonly T[] =>
    list.map((record) => (record.id === id ? { ...record, ...patch } : record));

export const patchMission = (id: string, patch: Partial<StandinMission>) => patched(id, patch);
export const changeReport = (id: string, patch: Partial<StandinReport>): Promise<boolean> =>
  standinReports.change(patched(id, patch));

/** A letter that was merged with a dream of the user's tells that dream again. The letter itself is Velmo's. */
export const forgetMergedDreams = (): Promise<boolean> =>
  standinReports.change((letters) =>
    letters.some(({ mergedToDiary }) => mergedToDiary)
      ? letters.map(({ mergedToDiary: _note, mergeText: _text, ...letter }) => letter)
      : letters,
  );

export const findReport = (id: string): StandinReport | undefined =>
  standinReports.get().find((report) => report.id === id);

/** A choice that nobody made holds Velmo back only on the day of its letter. */
function isActive(mission: StandinMission, reports: readonly StandinReport[], at: number): boolean {
  if (mission.status !== "choice_pending") return mission.status !== "revealed";
  const letter = reports.find(({ missionId }) => missionId === mission.id);
  return letter !== undefined && localClock(letter.revealedAt).date === localClock(at).date;
}

/** The mission that keeps Velmo from another one. */
export const findActiveMission = (
  missions: readonly StandinMission[],
  reports: readonly StandinReport[],
  at = Date.now(),
): StandinMission | null => missions.find((mission) => isActive(mission, reports, at)) ?? null;

export const getActiveStandinMission = (): StandinMission | null =>
  findActiveMission(standinMissions.get(), standinReports.get());

export const updateStandinProfile = (patch: Partial<StandinProfile>): Promise<boolean> =>
  standinProfile.change((profile) => ({ ...profile, ...patch }));

/** Notes a keepsake, also one that is found elsewhere than in a dream. */
export const recordKeepsakeCollected = (id: string, name: string): Promise<boolean> =>
  standinProfile.change((profile) => withKeepsake(profile, id, name));

export const getTopImageryList = (count?: number) => rankImagery(standinProfile.get(), count);
