/*
 * Turns stored values of unknown shape into a typed profile, missions and letters. A reader gives
 * up with undefined when the record or one of its essential fields is missing; lesser fields fall
 * back to a default instead. The profile, mission and letter readers spread the stored record
 * first and the checked fields after it, so fields they do not know survive and those they do know
 * are overwritten by checked values. Counts, maps and branch pairs go through small shared
 * helpers.
 */
import { asFlag, asListOf, asNumber, asOneOf, asRecord, asText, type JsonRecord } from "@/core/read";
import { STANDIN_PERSONAS, STANDIN_RISKS } from "./standinTables";
import type {
  StandinBranches,
  StandinMission,
  StandinProfile,
  StandinReport,
  StandinSource,
  StandinStatus,
} from "./types";

export const defaultStandinProfile: StandinProfile = {
  totalDispatches: 0,
  consecutiveNights: 0,
  lastDispatchDate: "",
  unlockedDiary: false,
  topImagery: {},
  seriesEpisode: 0,
  collectedKeepsakes: {},
  discoveredRareEvents: [],
  customKeepsakeNames: {},
  personaArcProgress: { adventurer: 0, child_self: 0, cat: 0 },
};

const SOURCES: readonly StandinSource[] = ["user", "continuation", "autonomous", "completion", "lazy_bed", "story"];
/**
 * The status generating is absent here, which is why a mission stored in the middle of writing
 * reads as dispatched. tryRevealPendingReports looks for dispatched missions, so listing
 * generating would leave such a mission waiting.
 */
const STATUSES: readonly StandinStatus[] = ["dispatched", "choice_pending", "revealed"];
const PERSONAS = STANDIN_PERSONAS.map(({ id }) => id);
const RISKS = STANDIN_RISKS.map(({ id }) => id);

/**
 * Drops the single entries that read answers with undefined and keeps the rest; a value that is no
 * record gives an empty map. The test is against undefined, so a count of 0 or an empty text
 * stays.
 */
function readMap<T>(stored: unknown, read: (value: unknown) => T | undefined): Record<string, T> {
  const entries = Object.entries(asRecord(stored) ?? {}).map(([key, value]) => [key, read(value)] as const);
  return Object.fromEntries(entries.filter((entry): entry is [string, T] => entry[1] !== undefined));
}

/**
 * Rounds down and stops at zero: 2.7 becomes 2 and -4 becomes 0. What is no number stays
 * undefined, so readMap can drop it and other callers can choose their own default.
 */
const asCount = (value: unknown) => {
  const count = asNumber(value);
  return count === undefined ? undefined : Math.max(0, Math.floor(count));
};

export function readStandinProfile(stored: unknown): StandinProfile | undefined {
  const record = asRecord(stored);
  if (!record) return undefined;
  const count = (key: keyof StandinProfile) => asCount(record[key]) ?? 0;
  // The persona tally is laid over the default one, so a stored map with cat alone still has a 0
  // for adventurer and child_self.
  return {
    ...(record as object),
    totalDispatches: count("totalDispatches"),
    consecutiveNights: count("consecutiveNights"),
    lastDispatchDate: asText(record.lastDispatchDate) ?? "",
    unlockedDiary: record.unlockedDiary === true,
    topImagery: readMap(record.topImagery, asCount),
    seriesEpisode: count("seriesEpisode"),
    collectedKeepsakes: readMap(record.collectedKeepsakes, asCount),
    discoveredRareEvents: asListOf(record.discoveredRareEvents, asText) ?? [],
    customKeepsakeNames: readMap(record.customKeepsakeNames, asText),
    personaArcProgress: {
      ...defaultStandinProfile.personaArcProgress,
      ...readMap(record.personaArcProgress, asCount),
    },
    lastSideNote: asText(record.lastSideNote),
    lastSideNoteUpdatedAt: asNumber(record.lastSideNoteUpdatedAt),
    lastAutonomousCheckDate: asText(record.lastAutonomousCheckDate),
    lastLazyBedEpisodeDate: asText(record.lastLazyBedEpisodeDate),
    lastRareEventAt: asNumber(record.lastRareEventAt),
  };
}

/**
 * A fork needs both ways: if either is missing or empty, the pair is dropped whole.
 */
function readBranches(stored: unknown): StandinBranches | undefined {
  const [a, b] = [asRecord(stored)?.a, asRecord(stored)?.b].map(asText);
  return a && b ? { a, b } : undefined;
}

/** What a mission and its letter have in common. */
const readOrigin = (record: JsonRecord) => ({
  isAutonomous: asFlag(record.isAutonomous),
  seriesEpisode: asCount(record.seriesEpisode) ?? 0,
  bedtimeClosing: asText(record.bedtimeClosing),
  source: asOneOf(record.source, SOURCES) ?? "user",
  linkedDreamId: asText(record.linkedDreamId),
});

function readMission(stored: unknown): StandinMission | undefined {
  const record = asRecord(stored);
  const [id, wish] = [record?.id, record?.wish].map(asText);
  const [dispatchedAt, revealAfter] = [record?.dispatchedAt, record?.revealAfter].map(asNumber);
  // An empty wish and the time 0 pass, as these are tested against undefined; an empty id does
  // not.
  if (!record || !id || wish === undefined || dispatchedAt === undefined || revealAfter === undefined) return undefined;
  return {
    ...(record as object),
    ...readOrigin(record),
    ...{ id, wish, dispatchedAt, revealAfter },
    persona: asOneOf(record.persona, PERSONAS) ?? "custom",
    personaLabel: asText(record.personaLabel) ?? "",
    risk: asOneOf(record.risk, RISKS) ?? "calm",
    // A mission whose letter was being written has nobody at work on it any more.
    status: asOneOf(record.status, STATUSES) ?? "dispatched",
    branchPrompt: readBranches(record.branchPrompt),
    branchChoice: asOneOf(record.branchChoice, ["a", "b"]),
  };
}

function readReport(stored: unknown): StandinReport | undefined {
  const record = asRecord(stored);
  const [id, missionId, title] = [record?.id, record?.missionId, record?.title].map(asText);
  const revealedAt = asNumber(record?.revealedAt);
  if (!record || !id || !missionId || !title || revealedAt === undefined) return undefined;
  const text = (key: keyof StandinReport) => asText(record[key]) ?? "";
  const texts = (key: keyof StandinReport) => asListOf(record[key], asText) ?? [];
  const detail = asText(asRecord(record.fabrication)?.detail);
  // The mark isRewarded is not named below and comes through with the spread record. reward in
  // reveal.ts acts on a letter only while that mark is exactly false, so losing it would leave the
  // letter unpaid.
  return {
    ...(record as object),
    ...readOrigin(record),
    ...{ id, missionId, title, revealedAt },
    acts: texts("acts"),
    standinMessage: text("standinMessage"),
    keywords: texts("keywords"),
    mood: text("mood"),
    item: text("item"),
    contrastNote: text("contrastNote"),
    imageUris: texts("imageUris"),
    panelCaptions: texts("panelCaptions"),
    isRareEvent: record.isRareEvent === true,
    branchChoices: readBranches(record.branchChoices),
    keepsakeId: text("keepsakeId"),
    fabrication: detail ? { detail, accepted: asFlag(asRecord(record.fabrication)?.accepted) } : undefined,
    seasonTag: text("seasonTag"),
    energyEarned: asCount(record.energyEarned) ?? 0,
  };
}

export const readMissions = (stored: unknown) => asListOf(stored, readMission);
export const readReports = (stored: unknown) => asListOf(stored, readReport);
