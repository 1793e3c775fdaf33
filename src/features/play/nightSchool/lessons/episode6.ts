/*
 * Writes the class in which the user reads his own trend, along with the replies to his choices
 * and the greeting that recalls his card on graduation night. A diagnosis of the recent nights
 * comes first, and its branch decides the tone: "full" speaks of the user's own nights, "preview"
 * and "seed" let him practise. The lesson is kept twice, as cards to interact with and as flat
 * lines for the segment, both made from one list so that they agree.
 */
import { cutText } from "@/core/cutText";
import type { EpisodeContext, EpisodeProphecy, Homework, LessonCard, NightSchoolEpisode } from "../classTypes";
import { scoredNights } from "../measures";
import { tonightNightDate } from "../switches";
import { ENOUGH_NIGHTS, rememberedClasses } from "../trend/card";
import { buildTrendDiagnosis } from "../trend/diagnosis";
import type { TrendDiagnosis, TrendDiagnosisCard, TrendDimension, TrendPattern } from "../trendTypes";
import {
  ceremonyLines,
  classCornerLines,
  DATA_BEAT_LEAD,
  DATA_BEAT_QUESTION,
  type Deskmate,
  deskmateOf,
  nameOf,
  SEE_YOU_AT_REVEAL,
  segmentOf,
  withoutPlace,
} from "./classLines";
import { getCurriculumTemplate } from "./curriculum";
import type { DataBeat } from "./dataBeat";

/** The sixth evening of the first season, on which the user reads his own trend. */
export const isEpisode6LabEpisode = (episodeIndex: number, season = 1): boolean => episodeIndex === 6 && season === 1;

export const EP6_MANTRA_OPTIONS = ["趋势不是判卷，是找杠杆", "本周只改一件事", "先记录，再调整"] as const;

/**
 * Short names for classes that can be recalled in the opening; the prologue and the first class
 * have none.
 */
const CLASSES: Readonly<Record<number, string>> = {
  2: "第2集练呼吸",
  3: "第3集开监测",
  4: "第4集放过音律",
  5: "第5集夜醒协议",
};
const LONGEST_OBSERVATION = 48;

export const buildEpisode6ClassmateNote = (): string => "上完第六集才发现，拖后腿的是入睡，我还怪了半天深睡。";

/**
 * The card comes as its own argument because it may be the sample, while the branch tells whether
 * the closing words may call it the user's own. The cards marked with an interaction ask for a
 * choice; index and position in the list agree.
 */
export function buildEpisode6LessonCards({ branch }: TrendDiagnosis, card: TrendDiagnosisCard): LessonCard[] {
  const { patternLabel, shapeOneLiner, bottleneckLabel, leverLabel } = card;
  return [
    {
      index: 0,
      title: "为什么「读趋势」比「盯昨晚」重要",
      body: [
        "只看昨晚的分数，就像翻开小说，只读最后一页。",
        "几晚连起来看，才知道是碰巧，还是老样子，该改习惯，还是该动动屋里的东西。",
      ],
    },
    { index: 1, title: "第一步 · 看「形」", body: [`【形 · ${patternLabel}】`, shapeOneLiner], interaction: "pattern" },
    {
      index: 2,
      title: "第二步 · 找「因」",
      body: ["形只是张地图。去找拖后腿的那条线，今晚只选一条。", `Velmo判断：${bottleneckLabel}。`],
      interaction: "bottleneck",
    },
    {
      index: 3,
      title: "第三步 · 只改「一杠杆」",
      body: ["看完趋势不用操心，挑一件事改，就一件。", `推荐：${leverLabel}`],
      interaction: "lever",
    },
    {
      index: 4,
      title: "金句",
      body: [
        "趋势不给你打分，它帮你找杠杆。",
        branch === "full"
          ? "明晚结业，周肖像从这张卡画起，今晚先收好。"
          : "今晚这张是练习卡，你自己的那张，等格子够了再画。",
      ],
    },
  ];
}

export const flattenLessonCardsToLines = (cards: readonly LessonCard[]): string[] =>
  cards.flatMap(({ title, body }) => [title, ...body]);

export function buildEpisode6DataBeat({ branch, card, narrative }: TrendDiagnosis, scored: number): DataBeat {
  const { patternLabel, shapeOneLiner } = card;
  switch (branch) {
    case "full": {
      // A missing or empty observation falls back to the one-line description of the shape, so the
      // fact does not end after the pattern's name.
      const observation = cutText(narrative?.keyObservation ?? "", LONGEST_OBSERVATION) || shapeOneLiner;
      return {
        fact: `近 ${scored} 晚模式倾向「${patternLabel}」。${observation}`,
        options: ["这就是我这周", "形对但原因还没想到", "我想先听Velmo讲"],
      };
    }
    case "preview":
      return {
        fact: `已有 ${scored} 格，暂时像「${patternLabel}」，还不够画完整形。`,
        options: ["我想先学怎么读", "我等故事写满", "今晚就想看已有的"],
      };
    // Takes the "seed" branch. The count is spoken as it comes, so no scored night gives 0/7.
    default:
      return {
        fact: `连载 ${scored}/7，第一格刚落笔。`,
        options: ["从第一格就开始", "等有 5 晚再来", "用示例跟我练"],
      };
  }
}

type Verified = Pick<TrendDiagnosisCard, "pendingActivation" | "verificationMetric"> &
  Pick<TrendDiagnosisCard, "verificationTarget" | "verificationWindowNights">;

export function buildEpisode6VerificationLine(card: Verified): string {
  const { pendingActivation, verificationMetric, verificationTarget, verificationWindowNights } = card;
  // This comes first so that no target is promised from a card which is not active yet.
  if (pendingActivation) return "明早照常打卡，等真卡激活了，Velmo再给你验证预言。";
  // Time to fall asleep is checked the next morning; other metrics name the number of nights to
  // watch.
  return verificationMetric === "latency"
    ? `若按卡片执行，明早看「入睡时长」——${verificationTarget}。`
    : `明早验证：${verificationTarget}（连续 ${verificationWindowNights} 晚观察）。`;
}

export function buildEpisode6ColdOpenLines(
  diagnosis: TrendDiagnosis,
  nickname: string,
  { arrival }: Pick<Deskmate, "arrival">,
  priorLabels: readonly string[],
): string[] {
  const { branch, activationNightsNeeded = 3 } = diagnosis;
  // Nights written are worked back from those still needed, and never told as fewer than 3. The
  // number is spoken in the preview line alone.
  const written = Math.max(3, ENOUGH_NIGHTS - activationNightsNeeded);
  const lines = {
    full: "前五集，一晚一小步。今晚不添新的，教你读自己的连载。",
    preview: `你的连载才写了 ${written} 格，故事还没写满——今晚先学「读法」，真卡等数据够了再发。`,
    seed: "趋势从第一格算起。今晚先学怎么读，明天起，一起把线画出来。",
  };
  return [
    "Velmo夜校，第一季 · 第 6 集，开始。",
    `${nickname}，晚上好。`,
    "今晚主题：读自己的趋势",
    arrival,
    lines[branch],
    ...(priorLabels.length ? [`回顾一下：${priorLabels.join("、")}——这些都会出现在今晚的读图里。`] : []),
    "今晚熄灯前，Velmo会给你明日验证点。",
  ];
}

/** On the sample nights the user only practises: nothing of them is his to keep or to check. */
function homeworkOf({ branch }: TrendDiagnosis, card: TrendDiagnosisCard, actionLabelOptional: string): Homework {
  const practice = branch === "preview" ? "这是练手法；真卡还差几晚数据激活。" : "这是练手法。";
  return {
    kind: "diagnosis_confirm",
    introLines: ["今晚作业：确认收下你的趋势说明卡。", branch === "full" ? "卡收好——明晚结业会用到。" : practice],
    diagnosisCard: card,
    diagnosisCardPending: card.pendingActivation,
    actionLabelOptional,
  };
}

/**
 * Takes the place of the ordinary script when buildSegmentedEpisode hands over, and returns the
 * same segments in the same order, so players and the order check treat both alike. What differs
 * is the extra episode6 part with the diagnosis and the cards.
 */
export function buildEpisode6SegmentedEpisode(context: EpisodeContext): NightSchoolEpisode {
  const { season = 1, recentRecords = [], priorSessions, nightDate = tonightNightDate() } = context;
  const concern = context.persona?.mainConcern ?? null;
  const template = getCurriculumTemplate(concern, season, 6);
  const diagnosis = buildTrendDiagnosis({ nightDate, recentRecords, concern, priorSessions });
  // Where a sample card exists it is the one shown, read aloud and linked throughout the class.
  const card = diagnosis.sampleCard ?? diagnosis.card;
  // Read from the user's own card, not from the shown one: whether something can be checked
  // tomorrow depends on his own nights.
  const { pendingActivation } = diagnosis.card;
  const lessonCards = buildEpisode6LessonCards(diagnosis, card);
  const deskmate = deskmateOf(context);
  const note = context.classmateNote ?? buildEpisode6ClassmateNote();
  // Season 1 is written out because this class belongs to that season, and its finale follows.
  const next = getCurriculumTemplate(concern, 1, 7);
  const tease = context.nextEpisodeTease ?? `明晚预告 · ${withoutPlace(next.headline)}`;
  const title = context.titleOverride ?? template.headline;
  // Counts the scored nights among all records passed in, without the limit of five that the
  // ordinary data beat has.
  const beat = buildEpisode6DataBeat(diagnosis, scoredNights(recentRecords).length);
  const coldOpen = buildEpisode6ColdOpenLines(
    diagnosis,
    nameOf(context),
    deskmate,
    rememberedClasses(priorSessions, CLASSES),
  );
  // No score is foretold here, hence the zeros. The flag is spread after the card so that the
  // user's own state overrides the sample's when the line is chosen.
  const prophecy: EpisodeProphecy = {
    min: 0,
    max: 0,
    condition: pendingActivation ? "" : card.verificationTarget,
    line: buildEpisode6VerificationLine({ ...card, pendingActivation }),
    verificationMetric: card.verificationMetric,
    linkedDiagnosisCardId: card.id,
  };
  const homework = homeworkOf(diagnosis, card, template.actionLabel);
  // The last argument is put in front of the lights-out line, so the user picks his sentence
  // before the breathing starts.
  const lightsOut = ceremonyLines(deskmate, { heading: "Velmo验证点 —", ...prophecy }, "先选一句今晚带走的话。");
  return {
    episodeIndex: 6,
    season,
    title,
    headline: title,
    body: lessonCards[0]?.body[0] ?? template.defaultBody,
    segments: [
      segmentOf("cold_open", 8000, coldOpen),
      segmentOf("data_beat", 12_000, [DATA_BEAT_LEAD, beat.fact, DATA_BEAT_QUESTION]),
      segmentOf("main_lesson", 0, flattenLessonCardsToLines(lessonCards)),
      segmentOf("class_corner", 10_000, classCornerLines(deskmate, note)),
      { ...segmentOf("homework", 0, homework.introLines), homework },
      segmentOf("ceremony", 0, lightsOut),
      segmentOf("stinger", 8000, [tease, SEE_YOU_AT_REVEAL]),
    ],
    action: template.action,
    actionLabel: template.actionLabel,
    classmateNote: note,
    nextEpisodeTease: tease,
    dataBeatFact: beat.fact,
    dataBeatOptions: beat.options,
    prophecy,
    source: "template",
    episode6: { ...diagnosis, lessonCards },
  };
}

export const buildPatternFeedback = (choice: TrendPattern, correct: TrendPattern, correctLabel: string): string =>
  choice === correct
    ? "对，这就是你这周的「形」。"
    : `接近了。Velmo看到的是「${correctLabel}」——留意分数落差最大的那两格。`;

/**
 * A different choice is not called wrong; the reply turns to the right line and asks for one
 * change at a time.
 */
export const buildBottleneckFeedback = (
  choice: TrendDimension,
  correct: TrendDimension,
  correctLabel: string,
): string =>
  choice === correct
    ? `没错，拖后腿的是${correctLabel}。`
    : `Velmo会把多条线拆开——今晚先盯${correctLabel}，别一次全改。`;

export const buildLeverFeedback = (isRecommended: boolean, leverLabel: string): string =>
  isRecommended ? `好，本周杠杆锁定：${leverLabel}。` : `保守也很好——先观察 ${leverLabel}，数据够了再动。`;

/** On graduation night, the card that the user took home the evening before. */
export function buildEpisode7DiagnosisCallbackLines(card: TrendDiagnosisCard | null, nickname: string): string[] {
  // Recalling the card needs the user's confirmation and an active card. No card, an unconfirmed
  // one or a pending one all lead to the general words, which mention none of it.
  if (!card?.userConfirmedAt || card.pendingActivation) {
    return [`${nickname}，走到结业夜啦。`, "这一周的睡眠故事写满了，周肖像Velmo帮你收好。"];
  }
  return [
    `${nickname}，结业夜。`,
    `第 6 集你收的说明卡：模式「${card.patternLabel}」，杠杆「${card.leverLabel}」。`,
    "这根杠杆有没有留下印子，去这周的周肖像里找找看。",
  ];
}
