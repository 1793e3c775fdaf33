/*
 * Writes the whole script of a class as a list of segments, and repairs stored scripts. The
 * builder first lets the trend class take over where it applies, then picks the lesson and derives
 * note, homework, prophecy and teaser from it; texts given in the context win over derived ones.
 * The repair uses the same builder, passing the stored texts in through the context, so both ways
 * yield the same shape.
 */
import { cutText } from "@/core/cutText";
import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import type { SleepRecord } from "@/features/nights/sleep/types";
import type { MainConcern } from "@/features/user/profile/types";
import type {
  EpisodeContext,
  EpisodeProphecy,
  EpisodeSegment,
  Homework,
  HomeworkKind,
  NightSchoolEpisode,
} from "../classTypes";
import { isEpisode6LabEnabledSync } from "../preferences";
import { type NightSchoolSegmentId, nightSchoolPlaybackOrder } from "../switches";
import {
  ceremonyLines,
  classCornerLines,
  DATA_BEAT_LEAD,
  DATA_BEAT_QUESTION,
  deskmateOf,
  lessonOpener,
  nameOf,
  SEE_YOU_AT_REVEAL,
  segmentOf,
  withoutPlace,
} from "./classLines";
import { generateClassmateNote } from "./classmates";
import {
  type CurriculumTemplate,
  curriculumEnablesProphecy,
  getCurriculumTemplate,
  isSeasonFinale,
  lessonBody,
  NIGHT_SCHOOL_MAX_SEASON,
  seasonEpisodeLabel,
  seasonShortLabel,
} from "./curriculum";
import { buildDataBeat } from "./dataBeat";
import { buildEpisode6SegmentedEpisode, buildEpisode7DiagnosisCallbackLines, isEpisode6LabEpisode } from "./episode6";
import { buildProphecy } from "./prophecies";

export { buildDataBeatFromRecords } from "./dataBeat";

const LONGEST_INTRO = 60;

function homeworkKindOf(action: HomeInsightAction): HomeworkKind {
  switch (action.kind) {
    case "morning_checkin":
      return "morning_checkin";
    case "sleep_monitor":
      return "open_monitor";
    case "sound_player":
      return "play_sound_30s";
    case "companion":
      return "companion_prompt";
    case "report":
      return "checklist_3";
    default:
      return "breath_60s";
  }
}

/**
 * Keyed by episode number alone, so the lists hold for that episode in any season; numbers without
 * an entry get the general list below.
 */
const CHECKLISTS: Readonly<Record<number, readonly string[]>> = {
  1: ["明早花三十秒记下感觉", "写个大概几点躺下的", "只记，不打分"],
  6: ["打开报告", "找到最低的那一格", "照一条建议试一次"],
  7: ["看看这周的周肖像", "挑一句想留下的话", "留着，给以后的自己看"],
};
const CHECKLIST = ["看完今晚这一课", "做一件小事", "困了，再关灯"];

function homeworkOf({ action, actionLabel, episodeIndex }: CurriculumTemplate, body: string): Homework {
  const kind = homeworkKindOf(action);
  // Two characters below the limit are asked for, which leaves room for the ellipsis. A lesson of
  // exactly 60 characters is spoken whole.
  const intro = body.length > LONGEST_INTRO ? `${cutText(body, LONGEST_INTRO - 2)}…` : body;
  const hasList = kind === "checklist_3" || kind === "morning_checkin";
  return {
    kind,
    introLines: [`今晚作业：${actionLabel}。`, intro],
    ...(hasList && { checklistItems: CHECKLISTS[episodeIndex] ?? CHECKLIST }),
  };
}

function prophecyOf(lastNightScore = 0): EpisodeProphecy {
  // Written as a negated comparison so that NaN lands here as well as 0. The max of 0 marks a
  // prophecy still owed, and buildSegmentedEpisode reads it that way when it picks the opening and
  // the goodbye.
  if (!(lastNightScore > 0))
    return { min: 0, max: 0, condition: "明早打卡后", line: "预言先欠着，明早打完卡，Velmo再写。" };
  const { predictedMin: min, predictedMax: max, conditionText } = buildProphecy({ baselineScore: lastNightScore });
  return { min, max, condition: conditionText, line: `若按今晚Velmo说的做，明早评分大概 ${min}–${max} 分。` };
}

/** What is worth keeping of a lesson: its title. */
function rememberLine({ headline }: CurriculumTemplate): string {
  // Takes what follows the last dot: "第 7 集 · 结业 · 睡歪的那晚，也算数" leaves "睡歪的那晚，也算数". A title with
  // such a dot inside would lose its front part.
  const phrase = headline.includes("·") ? headline.slice(headline.lastIndexOf("·") + 1).trim() : "今晚只做一件事";
  return `记住这句：${phrase}。`;
}

/**
 * After a finale the first class of the next season is announced. The last season has no
 * successor, so its finale points to its own first class, which is also where resolveSeasonEpisode
 * leads after night 21.
 */
function teaseOf(concern: MainConcern | null, season: number, episode: number): string {
  const next = isSeasonFinale(episode)
    ? getCurriculumTemplate(concern, Math.min(NIGHT_SCHOOL_MAX_SEASON, season + 1), 1)
    : getCurriculumTemplate(concern, season, episode + 1);
  return `${isSeasonFinale(episode) ? "下一季预告" : "明晚预告"} · ${withoutPlace(next.headline)}`;
}

/** The script of a class, written from its lesson and what is known of the user's nights. */
export function buildSegmentedEpisode(context: EpisodeContext): NightSchoolEpisode {
  const { episodeIndex, season = 1, recentRecords = [], lastNightScore } = context;
  // Both must hold: with the setting off, the sixth class of season 1 is written from its template
  // like the others.
  if (isEpisode6LabEpisode(episodeIndex, season) && isEpisode6LabEnabledSync()) {
    return buildEpisode6SegmentedEpisode(context);
  }
  const concern = context.persona?.mainConcern ?? null;
  const template = getCurriculumTemplate(concern, season, episodeIndex);
  const lesson = lessonBody(template, concern);
  const title = context.titleOverride ?? template.headline;
  const isFinale = isSeasonFinale(episodeIndex);
  const label = isFinale ? `${seasonShortLabel(season)} · 结业` : seasonEpisodeLabel({ season, episode: episodeIndex });
  const deskmate = deskmateOf(context);
  const beat = buildDataBeat(episodeIndex, recentRecords);
  // The order is fixed: opener, lesson, line to remember. The episode's body and
  // episodePreviewLine both read the lesson at index 1, so lines passed in must keep it there.
  const mainLesson = context.mainLessonLines ?? [lessonOpener(concern), lesson, rememberLine(template)];
  // The seed is built from alias, season and episode, so writing the same class again draws the
  // same note.
  const note =
    context.classmateNote ??
    generateClassmateNote(deskmate.alias, episodeIndex, `${deskmate.alias}:${season}:${episodeIndex}`);
  const tease = context.nextEpisodeTease ?? teaseOf(concern, season, episodeIndex);
  // Undefined means that this class foretells nothing, and the key is then left out of the
  // episode. A prophecy with max 0 is different: it is present and spoken, but waits for a score.
  const prophecy = curriculumEnablesProphecy(concern, season, episodeIndex) ? prophecyOf(lastNightScore) : undefined;
  const homework = homeworkOf(template, lesson);
  const isForetold = prophecy !== undefined && prophecy.max > 0;
  // The finale of season 1 greets with the trend card taken home the evening before, and the theme
  // is not announced there. Finales of later seasons use the plain greeting.
  const greeting =
    season === 1 && isFinale
      ? buildEpisode7DiagnosisCallbackLines(context.latestDiagnosisCard ?? null, nameOf(context))
      : [`${nameOf(context)}，晚上好。`, `今晚主题：${withoutPlace(title)}`];
  const goodbye = isForetold ? SEE_YOU_AT_REVEAL : "明早打完卡，Velmo接着写下一回。";
  const graduation = [`🎓 ${seasonShortLabel(season)}结业啦！`, "这一季的周肖像，Velmo收拾好了。"];
  return {
    episodeIndex,
    season,
    title,
    headline: title,
    body: mainLesson[1] ?? lesson,
    segments: [
      segmentOf("cold_open", 8000, [
        `Velmo夜校，${label}，开始。`,
        ...greeting,
        deskmate.arrival,
        isForetold ? "熄灯前，Velmo说一句明早的预言。" : "先上课，连载明早再写。",
      ]),
      segmentOf("data_beat", 12_000, [DATA_BEAT_LEAD, beat.fact, DATA_BEAT_QUESTION]),
      segmentOf("main_lesson", 45_000, mainLesson),
      segmentOf("class_corner", 10_000, classCornerLines(deskmate, note)),
      { ...segmentOf("homework", 0, homework.introLines), homework },
      segmentOf("ceremony", 0, ceremonyLines(deskmate, prophecy && { heading: "Velmo预言 —", ...prophecy })),
      segmentOf("stinger", 8000, [...(isFinale ? graduation : []), tease, goodbye]),
    ],
    action: template.action,
    actionLabel: template.actionLabel,
    classmateNote: note,
    nextEpisodeTease: tease,
    dataBeatFact: beat.fact,
    dataBeatOptions: beat.options,
    ...(prophecy && { prophecy }),
    source: "template",
  };
}

export const buildTemplateEpisode = (
  episodeIndex: number,
  mainConcern: MainConcern | null,
  recentRecords: readonly SleepRecord[] = [],
  lastNightScore?: number,
  season = 1,
): NightSchoolEpisode =>
  buildSegmentedEpisode({
    episodeIndex,
    season,
    persona: mainConcern && { mainConcern },
    recentRecords,
    ...(lastNightScore !== undefined && { lastNightScore }),
  });

/**
 * Comparing lengths first catches surplus segments, which the walk through the order alone would
 * not notice.
 */
export function segmentsMatchPlaybackOrder(episode: Pick<NightSchoolEpisode, "segments" | "nightLab">): boolean {
  const order = nightSchoolPlaybackOrder(episode);
  return order.length === episode.segments.length && order.every((id, place) => episode.segments[place]?.id === id);
}

/** A stored script as it is, when it can be played tonight; else written anew around its texts. */
export function ensureEpisodeSegments(
  episode: NightSchoolEpisode,
  context: Partial<EpisodeContext>,
): NightSchoolEpisode {
  // The context says what is played tonight; the stored values fill in where it is silent, and a
  // script without a season belongs to the first.
  const { episodeIndex = episode.episodeIndex, season = episode.season ?? 1 } = context;
  const isSame = episode.episodeIndex === episodeIndex && (episode.season ?? 1) === season;
  if (isSame && episode.segments?.length && segmentsMatchPlaybackOrder(episode)) return episode;
  const { title, headline, body, classmateNote, nextEpisodeTease, source } = episode;
  // The diagnosis card is taken out on purpose of the context passed on, so a finale of season 1
  // written anew greets without recalling it.
  const { latestDiagnosisCard: _, ...rest } = context;
  const concern = context.persona?.mainConcern ?? null;
  // Looked up by the stored number, not tonight's, because the body kept below comes from that
  // class and the line to remember must suit it.
  const lesson = getCurriculumTemplate(concern, season, episode.episodeIndex);
  // The stored texts stand after the spread context and so override it. A note or teaser that is
  // missing gets derived afresh by the builder.
  const rebuilt = buildSegmentedEpisode({
    ...rest,
    episodeIndex,
    season,
    titleOverride: title || headline,
    classmateNote,
    nextEpisodeTease,
    ...(body && { mainLessonLines: [lessonOpener(concern), body, rememberLine(lesson)] }),
  });
  // The builder sets the headline to the title and the source to "template"; the stored headline,
  // body and source are put back so that a polished script keeps its wording and origin.
  return { ...rebuilt, headline: headline || rebuilt.headline, body: body || rebuilt.body, source };
}

export const getSegmentById = (
  { segments }: Pick<NightSchoolEpisode, "segments">,
  id: NightSchoolSegmentId,
): EpisodeSegment | undefined => segments.find((segment) => segment.id === id);

export const episodePreviewLine = (episode: NightSchoolEpisode): string =>
  getSegmentById(episode, "main_lesson")?.lines[1] ??
  episode.body ??
  getSegmentById(episode, "cold_open")?.lines[2] ??
  episode.title;
