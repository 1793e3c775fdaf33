import { asRecord } from "@/core/read";
import type { MergeShape } from "@/features/user/sync/merge";
import { defaultStandinProfile, readMissions, readReports, readStandinProfile } from "./readStandin";
import { changeStandin, loadDreamStandin, standinMissions, standinProfile, standinReports } from "./standinStore";
import type { StandinMission, StandinProfile, StandinReport } from "./types";

/** What the cloud holds. */
export interface StandinSyncPayload {
  profile: StandinProfile;
  missions: readonly StandinMission[];
  reports: readonly StandinReport[];
}

const MISSION = "mission:";
const REPORT = "report:";
const COUNTS = ["topImagery", "collectedKeepsakes", "customKeepsakeNames", "personaArcProgress"] as const;

/** Missions and letters are told apart by their ids, and each counter of the profile by its name. */
export const standinShape: MergeShape<StandinSyncPayload> = {
  blank: { profile: defaultStandinProfile, missions: [], reports: [] },
  split({ profile, missions, reports }) {
    const { discoveredRareEvents, ...fields } = profile;
    const pieces = new Map<string, unknown>(discoveredRareEvents.map((id) => [`rare.${id}`, id]));
    for (const [field, value] of Object.entries(fields)) {
      if (!COUNTS.some((name) => name === field)) pieces.set(field, value);
      else for (const [key, count] of Object.entries(value)) pieces.set(`${field}.${key}`, count);
    }
    for (const mission of missions) {
      // That a letter is being written is no news for another phone, and no edit of this one.
      const told = mission.status === "generating" ? { ...mission, status: "dispatched" } : mission;
      pieces.set(MISSION + mission.id, told);
    }
    for (const report of reports) pieces.set(REPORT + report.id, report);
    return pieces;
  },
  unite(pieces) {
    const profile: Record<string, unknown> = { ...defaultStandinProfile };
    const counts = Object.fromEntries(COUNTS.map((name) => [name, {} as Record<string, unknown>]));
    const discoveredRareEvents: unknown[] = [];
    const missions: StandinMission[] = [];
    const reports: StandinReport[] = [];
    for (const [name, piece] of pieces) {
      const dot = name.indexOf(".");
      if (name.startsWith(MISSION)) missions.push(piece as StandinMission);
      else if (name.startsWith(REPORT)) reports.push(piece as StandinReport);
      else if (name.startsWith("rare.")) discoveredRareEvents.push(piece);
      else if (dot < 0) profile[name] = piece;
      else Object.assign(counts[name.slice(0, dot)] ?? {}, { [name.slice(dot + 1)]: piece });
    }
    return {
      profile: { ...profile, ...counts, discoveredRareEvents } as unknown as StandinProfile,
      missions: missions.sort((one, other) => other.dispatchedAt - one.dispatchedAt),
      reports: reports.sort((one, other) => other.revealedAt - one.revealedAt),
    };
  },
};

const current = (): StandinSyncPayload => ({
  profile: standinProfile.get(),
  missions: standinMissions.get(),
  reports: standinReports.get(),
});

export async function getStandinForSync(): Promise<StandinSyncPayload> {
  await loadDreamStandin();
  return current();
}

/** A part that is missing or malformed leaves the phone's own as it is. */
export async function applyStandinFromSync(
  data: unknown,
  join: (local: StandinSyncPayload, remote: StandinSyncPayload) => StandinSyncPayload,
): Promise<void> {
  if (!(await loadDreamStandin())) return;
  const record = asRecord(data);
  const local = current();
  const joined = join(local, {
    profile: readStandinProfile(record?.profile) ?? local.profile,
    missions: readMissions(record?.missions) ?? local.missions,
    reports: readReports(record?.reports) ?? local.reports,
  });
  const { profile, missions, reports } = joined;
  await changeStandin({ profile: () => profile, missions: () => missions, reports: () => reports }, false);
}
