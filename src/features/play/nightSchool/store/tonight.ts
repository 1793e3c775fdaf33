/*
 * Gives tonight's lesson at once and improves its words later. loadTonightEpisode works out a
 * fingerprint from the evening, the episode, the nights and the classmate, and answers from the
 * cache in the stored state when it matches. Otherwise it builds a script by rules, stores it and
 * returns it, while polish asks the AI for better words in the background and swaps them in under
 * the same fingerprint. A memory scope taken before the first wait is checked before either result
 * is stored. The synchronous builders use neither cache nor AI.
 */
import { cutText } from "@/core/cutText";
import { generateNightSchoolEpisode } from "@/features/mind/ai/nightTexts";
import { buildHomeBundleFingerprint } from "@/features/mind/insights/userContext/contextFingerprint";
import type { UserContextInput } from "@/features/mind/insights/userContext/types";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { personaForAi } from "@/features/user/profile/personaForAi";
import type { SleepPersona } from "@/features/user/profile/types";
import type { EpisodeContext, NightSchoolEpisode, NightSchoolState } from "../classTypes";
import { simulateClassmateAttendedToday } from "../lessons/classmates";
import { getCurriculumTemplate, resolveEffectiveSeasonEpisode } from "../lessons/curriculum";
import { buildSegmentedEpisode, buildTemplateEpisode, ensureEpisodeSegments, getSegmentById } from "../lessons/episode";
import { isEpisode6LabEnabledSync } from "../preferences";
import { tonightNightDate } from "../switches";
import { getLatestDiagnosisCard } from "../trend/cards";
import { getChapterProgress, loadNightSchoolState, nightSchoolState } from "./state";
import { buildHomeInsightFacts } from "./tonightFacts";

/** What tonight's class is written from. */
export interface TonightInput extends UserContextInput {
  recentRecords: readonly SleepRecord[];
}

/**
 * Closes every fingerprint, so a new value here makes all scripts stored under the old one miss
 * the cache and be built again.
 */
const VERSION = "v4";
const LONGEST_HEADLINE = 24;
const LONGEST_BODY = 140;
const TREND_EPISODE = 6;

/**
 * Season and episode come from chapter progress through this one helper, so the fingerprint, the
 * context and the synchronous builder agree on which class it is.
 */
const placeOf = (records: readonly SleepRecord[]) => resolveEffectiveSeasonEpisode(getChapterProgress(records));

/** Changes with the evening, the episode and every night that the class speaks of. */
export function buildNightSchoolEpisodeFingerprint(input: TonightInput, episodeIndex: number): string {
  const { recentNights, recentRecords, sleepPersona } = input;
  const today = tonightNightDate();
  // Only a check-in on tonight's own date counts; a missing one is left out of the object below
  // instead of being passed as undefined.
  const todayCheckIn = recentNights.find(({ nightDate }) => nightDate === today)?.checkInAt;
  const personaCompletedAt = sleepPersona?.completedAt;
  const nights = buildHomeBundleFingerprint({
    recentNights,
    ...(todayCheckIn && { todayCheckIn }),
    ...(personaCompletedAt && { personaCompletedAt }),
  });
  // For season 1, episode 3 on 2026-03-07 this starts with 2026-03-07:s1:3, followed by the
  // fingerprint of the nights and v4.
  return [today, `s${placeOf(recentRecords).season}`, episodeIndex, nights, VERSION].join(":");
}

/** Tonight's class by rules alone, at once. */
export function buildTonightEpisodeSync(
  persona: Pick<SleepPersona, "mainConcern"> | null,
  records: readonly SleepRecord[],
  lastNightScore?: number,
): NightSchoolEpisode {
  const { season, episode } = placeOf(records);
  return buildTemplateEpisode(episode, persona?.mainConcern ?? null, records, lastNightScore, season);
}
export const buildTonightEpisode = (
  persona: Pick<SleepPersona, "mainConcern"> | null,
  records: readonly SleepRecord[],
): NightSchoolEpisode => buildTonightEpisodeSync(persona, records);

function contextOf(input: TonightInput, state: NightSchoolState): EpisodeContext {
  const { sessions, diagnosisCards, classmate, classmatePresenceMode } = state;
  const { profile, sleepPersona: persona, lastNight, recentRecords } = input;
  const { season, episode: episodeIndex } = placeOf(recentRecords);
  const nightDate = tonightNightDate();
  // Of a real classmate nobody knows anything yet.
  const isPlayed = classmatePresenceMode !== "api" && classmatePresenceMode !== "squad";
  // A score of 0 counts as missing here, hence || and not ??: it falls through to the last record,
  // and if that has none either, lastNightScore is left out of the context.
  const lastNightScore = lastNight?.score || recentRecords.at(-1)?.score || 0;
  return {
    episodeIndex,
    season,
    persona,
    recentRecords,
    nickname: persona?.nickname || profile.nickname,
    priorSessions: sessions,
    nightDate,
    classmateAlias: classmate.alias,
    classmateAvatar: classmate.avatar,
    classmateHere: isPlayed && simulateClassmateAttendedToday(classmate, false, episodeIndex, nightDate),
    latestDiagnosisCard: getLatestDiagnosisCard(diagnosisCards),
    ...(lastNightScore > 0 && { lastNightScore }),
  };
}

/** Better words for the script that stands under this fingerprint; one that has moved on keeps its own. */
async function polish(
  input: TonightInput,
  context: EpisodeContext,
  template: NightSchoolEpisode,
  { fingerprint, scope }: { fingerprint: string; scope: number },
): Promise<void> {
  const { season = 1, episodeIndex } = context;
  // The lesson outline is looked up with the concern as personaForAi leaves it, not as it stands
  // on the input.
  const persona = input.sleepPersona && personaForAi(input.sleepPersona);
  const lesson = getCurriculumTemplate(persona?.mainConcern, season, episodeIndex);
  const facts = [
    await buildHomeInsightFacts(input, lesson.headline),
    "",
    `【本集骨架】${lesson.headline}`,
    lesson.defaultBody,
    `【今晚作业】${template.actionLabel}（类型固定，勿改）`,
  ].join("\n");
  const { headline, body, classmateNote, nextEpisodeTease } = template;
  const mainLessonLines = [...(getSegmentById(template, "main_lesson")?.lines ?? [])];
  const known = { headline, body, mainLessonLines, classmateNote, nextEpisodeTease };
  const { episode: written, isFallback } = await generateNightSchoolEpisode(facts, known);
  // A fallback brings nothing better than the stored script, and the scope may have changed during
  // the two waits above; in both cases the cache stays as it is.
  if (isFallback || !isMemoryScopeCurrent(scope)) return;
  // Headline and body are taken out because they are cut to length and set by hand; the remaining
  // fields go over the context into the rebuilt script.
  const { headline: newHeadline, body: newBody, ...lines } = written;
  const title = cutText(newHeadline, LONGEST_HEADLINE);
  // An empty headline from the AI keeps the template's title, and an empty body further down keeps
  // the rebuilt one.
  const rebuilt = buildSegmentedEpisode({ ...context, ...lines, titleOverride: title || template.title });
  const episode: NightSchoolEpisode = {
    ...rebuilt,
    headline: title || rebuilt.headline,
    body: cutText(newBody, LONGEST_BODY) || rebuilt.body,
    source: "llm",
  };
  // The fingerprint is compared inside the change, against the state of that moment, since another
  // script may have been stored while the AI was writing.
  await nightSchoolState.change((state) =>
    state.lastEpisodeCache?.fingerprint === fingerprint
      ? { ...state, lastEpisodeCache: { fingerprint, episode } }
      : state,
  );
}

/** Tonight's class at once; its polished words are there the next time it is asked for. */
export async function loadTonightEpisode(input: TonightInput): Promise<NightSchoolEpisode> {
  // Must be taken before the first await; taken later, it could already belong to a different
  // scope than the input.
  const scope = captureMemoryScope();
  const state = await loadNightSchoolState();
  const context = contextOf(input, state);
  const { episodeIndex } = context;
  // The script names who sits beside the user.
  const fingerprint = `${buildNightSchoolEpisodeFingerprint(input, episodeIndex)}:${state.classmate.id}`;
  const known = state.lastEpisodeCache;
  // A hit returns before the polishing below, so a script whose polishing failed keeps its
  // rule-made words as long as its fingerprint stands.
  if (known?.fingerprint === fingerprint) return ensureEpisodeSegments(known.episode, context);
  const episode = buildSegmentedEpisode(context);
  // The script greets the user by his name.
  if (!isMemoryScopeCurrent(scope)) return episode;
  // Has to be stored before polish runs, which replaces only a script it finds under this
  // fingerprint.
  await nightSchoolState.change((current) => ({ ...current, lastEpisodeCache: { fingerprint, episode } }));
  const isTrendLesson = episodeIndex === TREND_EPISODE && isEpisode6LabEnabledSync();
  // Without a completed persona and at least one record the rule-made script is final.
  const isKnownUser = input.sleepPersona?.completedAt && input.recentRecords.length > 0;
  if (isApiEnabled() && isKnownUser && !isTrendLesson) {
    // Not awaited, so the caller never waits for the AI; a failure is swallowed and leaves the
    // stored script in place.
    void polish(input, context, episode, { fingerprint, scope }).catch(() => undefined);
  }
  return episode;
}
