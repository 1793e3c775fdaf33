/*
 * Holds the user's class record, with sessions, classmate, prophecies, diagnosis cards and the
 * cached episode, and answers questions about tonight. Stored data passes through `readState`,
 * which checks the parts separately, and `migrate` then fills an empty seat. Changes go through
 * `nightSchoolState.change`, so each builds on the state as it is at that moment. The mark for
 * punctuality is kept apart, in a module variable that lasts only as long as the module. The debug
 * functions combine this record with the phone's preferences.
 */
import { eveningDay } from "@/core/days";
import { asArray, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { selectRollingWeekRecords } from "@/features/mind/insights/rollingWeek";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { getPerson } from "@/features/user/account/insightScope";
import { kv } from "@/platform/kv";
import type {
  Classmate,
  ClassmateSource,
  NightSchoolEpisode,
  NightSchoolSession,
  NightSchoolState,
  Prophecy,
} from "../classTypes";
import { createClassmate } from "../lessons/classmates";
import { resolveEffectiveSeasonEpisode, seasonEpisodeLabel } from "../lessons/curriculum";
import { setForcedNightSchoolEpisode, setNightSchoolDebugAlwaysOpen } from "../preferences";
import { listWith } from "../storedLists";
import { isNightSchoolPunctualWindow } from "../switches";
import type { TrendDiagnosisCard } from "../trendTypes";

const SOURCES: readonly ClassmateSource[] = ["simulated", "squad", "api"];
/** Until the record is read for the first time, the seat is empty. */
const NOBODY: Classmate = { ...createClassmate("onset", 0), id: "" };

const readSessions = listWith<NightSchoolSession>("nightDate", "completedAt");
const readProphecies = listWith<Prophecy>("id", "revealDate", "outcome", "conditionText");
const readCards = listWith<TrendDiagnosisCard>("id", "nightDate", "lever", "leverLabel", "bottleneckDimension");

function readClassmate(stored: unknown): Classmate {
  const record = asRecord(stored);
  const isSomebody = asText(record?.mainConcern) && asText(record?.id) && asArray(record?.attendanceDots)?.length === 7;
  // A classmate needs a concern, an id and exactly seven dots; if one fails, the whole seat counts
  // as empty. The shared `NOBODY` object itself must be returned, since `migrate` recognises it by
  // identity and wouldn't notice a copy.
  return isSomebody ? (record as unknown as Classmate) : NOBODY;
}

function readEpisodeCache(stored: unknown): NightSchoolState["lastEpisodeCache"] {
  const record = asRecord(stored);
  // Only the fingerprint and the presence of a segment list are checked; the rest of the episode
  // is taken over by a cast. A cache that fails this is left out, and the rest of the record
  // stays.
  const [fingerprint, episode] = [asText(record?.fingerprint), asRecord(record?.episode)];
  return fingerprint !== undefined && episode && asArray(episode.segments)
    ? { fingerprint, episode: episode as unknown as NightSchoolEpisode }
    : undefined;
}

function readState(stored: unknown): NightSchoolState | undefined {
  const record = asRecord(stored);
  // Only something that is no record at all is refused. Otherwise a damaged part falls back to its
  // own default and costs none of the others.
  if (!record) return undefined;
  const lastEpisodeCache = readEpisodeCache(record.lastEpisodeCache);
  const classmatePresenceMode = asOneOf(record.classmatePresenceMode, SOURCES);
  const cohortOnlineTonight = asNumber(record.cohortOnlineTonight);
  return {
    classmate: readClassmate(record.classmate),
    sessions: readSessions(record.sessions),
    prophecies: readProphecies(record.prophecies),
    prophetLevel: asNumber(record.prophetLevel) ?? 0,
    diagnosisCards: readCards(record.diagnosisCards),
    ...(lastEpisodeCache && { lastEpisodeCache }),
    ...(classmatePresenceMode && { classmatePresenceMode }),
    ...(cohortOnlineTonight !== undefined && { cohortOnlineTonight }),
  };
}

/** The user's classes, his classmate and what was foretold. Screens read it through `useStored`. */
export const nightSchoolState = createStoredState<NightSchoolState>({
  key: "@velmo_night_school",
  storage: kv,
  follows: "account",
  empty: () => ({ classmate: NOBODY, sessions: [], prophecies: [], prophetLevel: 0, diagnosisCards: [] }),
  decode: readState,
  // Replaces the placeholder with a real classmate. A state that already has one is returned as
  // the same object.
  migrate: (state) => (state.classmate === NOBODY ? { ...state, classmate: createClassmate("onset") } : state),
});

export const loadNightSchoolState = (): Promise<NightSchoolState> => nightSchoolState.load();
/**
 * Null means "not read yet", which a caller can tell from a loaded record without classes.
 */
export const getNightSchoolStateSync = (): NightSchoolState | null =>
  nightSchoolState.isLoaded() ? nightSchoolState.get() : null;
/** For a whole record; whoever changes a part of it uses `nightSchoolState.change`, which loses nobody else's part. */
export const persistNightSchoolState = (state: NightSchoolState): Promise<boolean> =>
  nightSchoolState.change(() => state);

/** The person who came to class on time. */
let onTime: number | undefined;

export function markNightSchoolPunctualOpen(now = new Date()): void {
  // Outside the window nothing is written, so opening the class again at 21:00 doesn't take away a
  // mark from 20:10. The person is stored instead of a plain true, so that the mark can't pass to
  // the next account.
  if (isNightSchoolPunctualWindow(now)) onTime = getPerson();
}

/** Whether the user came to class on time, which counts for one class. */
export function takeNightSchoolPunctualOpen(): boolean {
  const wasOnTime = onTime === getPerson();
  // Cleared whatever the outcome, so a mark left by somebody else is gone as well and can't count
  // later.
  onTime = undefined;
  return wasOnTime;
}

/** A class belongs to the evening in which it ended, also after midnight: that evening's door is shut then, no other. */
const isOfEvening = ({ completedAt }: NightSchoolSession, at: number): boolean =>
  eveningDay(Date.parse(completedAt)) === eveningDay(at);

export const getTonightSession = (
  { sessions }: Pick<NightSchoolState, "sessions">,
  at = Date.now(),
): NightSchoolSession | undefined => sessions.find((session) => isOfEvening(session, at));

export const isTonightCompleted = (state: Pick<NightSchoolState, "sessions">, at = Date.now()): boolean =>
  getTonightSession(state, at) !== undefined;

/**
 * Copies everything but the cache into a new object and leaves the given state untouched.
 */
const withoutCache = ({ lastEpisodeCache: _, ...state }: NightSchoolState): NightSchoolState => state;

export async function clearNightSchoolEpisodeCache(): Promise<void> {
  await nightSchoolState.change(withoutCache);
}

export async function clearTonightNightSchoolSession(at = Date.now()): Promise<boolean> {
  // Asked before the change, because afterwards the answer would be false each time. `at` is fixed
  // once for the call, so the question and the filter mean the same evening even if the clock
  // moves on.
  const hadSession = isTonightCompleted(await loadNightSchoolState(), at);
  // The filter works on the state handed to it and not on the one loaded above, so a change made
  // in between isn't overwritten. The cached episode goes even if there was no class tonight.
  await nightSchoolState.change((state) => ({
    ...withoutCache(state),
    sessions: state.sessions.filter((session) => !isOfEvening(session, at)),
  }));
  return hadSession;
}

/** How many of the last seven nights are recorded; it picks the episode. */
export const getChapterProgress = (records: readonly SleepRecord[]): number => selectRollingWeekRecords(records).length;
/**
 * Episode and season come from the same function, so they fit together only if both are asked with
 * the same progress.
 */
export const resolveTonightEpisodeIndex = (progress: number): number => resolveEffectiveSeasonEpisode(progress).episode;
export const resolveTonightSeason = (progress: number): number => resolveEffectiveSeasonEpisode(progress).season;
export const episodeDisplayLabel = (episode: number, season = 1): string => seasonEpisodeLabel({ season, episode });

interface DebugSession {
  episode: number | null;
  resetTonight?: boolean;
  enableAlwaysOpen?: boolean;
}

/** For the developer options: a class of this episode can begin at once. */
export async function startNightSchoolDebugSession(options: DebugSession): Promise<void> {
  // Unless told otherwise, tonight's class is cleared and the door is left as it is.
  const { episode, resetTonight = true, enableAlwaysOpen = false } = options;
  // The choice is stored before the cache goes, so that a class built after the clearing can't
  // still follow the old choice.
  await setForcedNightSchoolEpisode(episode);
  await clearNightSchoolEpisodeCache();
  if (resetTonight) await clearTonightNightSchoolSession();
  // False doesn't switch the preference off; one that is already on stays on.
  if (enableAlwaysOpen) await setNightSchoolDebugAlwaysOpen(true);
}

/**
 * Hands the choice of episode back to the nights. Cleared sessions don't return, and an always
 * open door stays open.
 */
export async function clearNightSchoolDebugSession(): Promise<void> {
  await setForcedNightSchoolEpisode(null);
  await clearNightSchoolEpisodeCache();
}
