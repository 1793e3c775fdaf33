import { asRecord } from "@/core/read";
import { beyondHeld, type MergeShape, splitMarked, uniteMarked, withHeld } from "@/features/user/sync/merge";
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
const REPORT = "report";
const MARKS = ["isRewarded", "isPosted", "mergedToDiary", "mergeText", "fabrication"] as const;
/**
 * Each entry of these records becomes a piece of its own, such as
 * "collectedKeepsakes.moon_thread", so a merge can treat one keepsake apart from the next.
 */
const COUNTS = ["topImagery", "collectedKeepsakes", "customKeepsakeNames", "personaArcProgress"] as const;

const countRecords = ({ missions, reports }: Pick<StandinSyncPayload, "missions" | "reports">) => ({
  totalDispatches: reports.length,
  seriesEpisode: missions.length,
});

/** Missions and letters are told apart by their ids, and each counter of the profile by its name. */
export const standinShape: MergeShape<StandinSyncPayload> = {
  blank: { profile: defaultStandinProfile, missions: [], reports: [] },
  split({ profile, missions, reports }) {
    const { discoveredRareEvents, totalDispatches, seriesEpisode, ...fields } = profile;
    const pieces = new Map<string, unknown>(discoveredRareEvents.map((id) => [`rare.${id}`, id]));
    // The two totals do not travel as they stand. They are set against the lengths of the lists
    // here, and unite sets the rests against the lengths of the united lists.
    const rests = beyondHeld({ totalDispatches, seriesEpisode }, countRecords({ missions, reports }));
    for (const [name, rest] of Object.entries(rests)) pieces.set(`rests.${name}`, rest);
    for (const [field, value] of Object.entries(fields)) {
      if (!COUNTS.some((name) => name === field)) pieces.set(field, value);
      else for (const [key, count] of Object.entries(value)) pieces.set(`${field}.${key}`, count);
    }
    for (const mission of missions) {
      // That a letter is being written is no news for another phone, and no edit of this one.
      const told = mission.status === "generating" ? { ...mission, status: "dispatched" } : mission;
      pieces.set(MISSION + mission.id, told);
    }
    return new Map([...pieces, ...splitMarked(REPORT, reports, MARKS)]);
  },
  unite(pieces) {
    const profile: Record<string, unknown> = { ...defaultStandinProfile };
    // New objects, because the entries are written into them; the shared default profile must stay
    // untouched.
    const counts = Object.fromEntries(COUNTS.map((name) => [name, {} as Record<string, unknown>]));
    const rests: Record<string, number> = {};
    const discoveredRareEvents: unknown[] = [];
    const missions: StandinMission[] = [];
    const reports = uniteMarked<StandinReport>(REPORT, pieces, MARKS);
    // Pieces with the letters' prefix were already read by uniteMarked. A profile field whose name
    // began with "report" would be dropped here too.
    for (const [name, piece] of [...pieces].filter(([name]) => !name.startsWith(REPORT))) {
      // Only the first dot divides field from key, so a key with dots of its own stays whole:
      // "topImagery.a.b" becomes the key "a.b" of topImagery.
      const dot = name.indexOf(".");
      if (name.startsWith(MISSION)) missions.push(piece as StandinMission);
      else if (name.startsWith("rare.")) discoveredRareEvents.push(piece);
      else if (name.startsWith("rests.")) rests[name.slice(dot + 1)] = piece as number;
      else if (dot < 0) profile[name] = piece;
      else Object.assign(counts[name.slice(0, dot)] ?? {}, { [name.slice(dot + 1)]: piece });
    }
    const totals = withHeld(rests, countRecords({ missions, reports }));
    // Totals and counts are spread after the profile to replace its defaults. The newest must
    // stand first in both lists, since changeStandin cuts them at the end.
    return {
      profile: { ...profile, ...totals, ...counts, discoveredRareEvents } as unknown as StandinProfile,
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
  // The functions ignore the list they are given and set the joined one. An await between
  // current() and this call would let in a local change that is then overwritten. The last
  // argument turns the push off.
  await changeStandin({ profile: () => profile, missions: () => missions, reports: () => reports }, false);
}
