import { asArray } from "@/core/read";
import {
  buildSleepSafetyContext,
  buildSleepSafetyContextFromFacts,
  buildSleepSafetyPrompt,
  enforceSleepSafetyText,
} from "@/features/nights/sleepSafety/sleepSafety";
import { callAI } from "./callAI";
import { generate, optionalWordsOf, readJsonReply, wordListOf, wordsOf } from "./jsonReply";
import { NIGHT_SCHOOL_EPISODE_SYSTEM_PROMPT } from "./prompts/insights";
import type { AiChatResult } from "./types";

export interface NightSchoolEpisodePolish {
  headline: string;
  body: string;
  mainLessonLines?: string[];
  classmateNote?: string;
  nextEpisodeTease?: string;
}

/**
 * The headline and the body are required, and without either the template is used instead. The
 * other parts are optional and are left off the result when the model leaves them out.
 */
export function parseNightSchoolEpisodeJson(text: string): NightSchoolEpisodePolish | null {
  const reply = readJsonReply(text);
  const headline = wordsOf(reply?.headline);
  const body = wordsOf(reply?.body);
  if (!headline || !body) return null;
  const classmateNote = optionalWordsOf(reply?.classmateNote, 40);
  const nextEpisodeTease = optionalWordsOf(reply?.nextEpisodeTease, 36);
  // Spreading false or undefined adds no key, so an absent part stays absent instead of being
  // present as undefined. A list of lessons is kept to its first 4 items that hold words;
  // something other than a list is dropped.
  return {
    headline,
    body,
    ...(asArray(reply?.mainLessonLines) && { mainLessonLines: wordListOf(reply?.mainLessonLines, 4) }),
    ...(classmateNote !== undefined && { classmateNote }),
    ...(nextEpisodeTease !== undefined && { nextEpisodeTease }),
  };
}

/** Tonight's lesson, told from the user's own nights; its homework stays the template's. */
export async function generateNightSchoolEpisode(
  facts: string,
  template: NightSchoolEpisodePolish,
): Promise<{ episode: NightSchoolEpisodePolish; isFallback: boolean; latencyMs: number }> {
  const context = buildSleepSafetyContextFromFacts(facts);
  const { content: episode, ...outcome } = await generate({
    message: `根据以下情境，写今晚夜校「今日课」（JSON）：\n\n${buildSleepSafetyPrompt(context)}\n\n${facts}`,
    systemPrompt: NIGHT_SCHOOL_EPISODE_SYSTEM_PROMPT,
    options: { temperature: 0.72, maxTokens: 420, fallback: JSON.stringify(template) },
    local: template,
    read: parseNightSchoolEpisodeJson,
    safety: {
      context,
      // All the optional parts are tested along with the rest. An undefined note does no harm
      // here, because join turns it into an empty line.
      visible: ({ headline, body, mainLessonLines = [], classmateNote, nextEpisodeTease }) => [
        headline,
        body,
        ...mainLessonLines,
        classmateNote,
        nextEpisodeTease,
      ],
    },
  });
  return { episode, ...outcome };
}

export interface GuardianEvent {
  /** HH:MM */
  time: string;
  /**
   * The last member accepts any other string while editors still suggest the three known names.
   */
  eventType: "toss_turn" | "heart_rate_up" | "awakened" | (string & {});
  tonightAwakenings: number;
}

const NIGHT_EVENTS: Readonly<Record<string, string>> = {
  toss_turn: "翻了个身",
  heart_rate_up: "心跳加快",
  awakened: "醒了",
};

/** A few words for somebody who may just have woken. */
export function generateGuardianWord({ time, eventType }: GuardianEvent, fallback?: string): Promise<AiChatResult> {
  // The own-property check keeps a name such as "toString" from finding something inherited by the
  // object. An event that isn't in the table is told as a sigh.
  const event = Object.hasOwn(NIGHT_EVENTS, eventType) ? NIGHT_EVENTS[eventType] : "叹了口气";
  const systemPrompt = `你是Velmo，从不睡觉的守夜人。现在是深夜 ${time}，用户可能醒了（${event}）。请说一句安抚的话，不超过 15 个字：极简，温柔，不惊动人，像夜里的一次呼吸，像落在枕边的月光。
- 不超过 15 个字。
- 不提问。
- 不说「你应该」。
- 听起来像你一直在旁边，只是现在才被注意到。
- 只说一句「我在。」也可以。`;
  return callAI(
    `深夜${time}，用户${event}，请安静地说一句话。`,
    { temperature: 0.6, maxTokens: 50, fallback: fallback || "我在这儿呢，一直都在。", isMaterial: true },
    systemPrompt,
  );
}

/**
 * The deep sleep ratio is a fraction of 1, not a percentage: 0.234 is printed as 23%.
 */
export interface WeekNight {
  date: string;
  /** Hours. */
  duration: number;
  score: number;
  deepRatio: number;
  latency?: number;
  awakenings?: number;
  subjective_estimated?: boolean;
}

/**
 * A missing latency or awakening count is printed as "?", so the model doesn't take it for zero; a
 * real 0 is kept, because ?? replaces only null and undefined.
 */
const describeNight = ({ date, duration, score, deepRatio, latency, awakenings }: WeekNight) =>
  `${date}: 睡眠${duration}h, 评分${score}, 深睡占比${Math.round(deepRatio * 100)}%, 入睡${latency ?? "?"}分钟, 觉醒${awakenings ?? "?"}次`;

/** The week's sleep, told at the bedside. */
export async function generateSleepNarrative(nights: readonly WeekNight[], fallback?: string): Promise<AiChatResult> {
  // The safety context counts in minutes while these nights are in hours, so 7.5 becomes 450. A
  // night counts as estimated only when it is marked true; a missing mark counts as measured.
  const context = buildSleepSafetyContext(
    nights.map(({ duration, subjective_estimated }) => ({
      durationMinutes: duration * 60,
      subjectiveEstimated: subjective_estimated === true,
    })),
  );
  const data = nights.map(describeNight).join("\n");
  const standIn = fallback || "这一周的记录还在积累。Velmo会如实区分时长是否充足与波动是否稳定，再陪你一起看变化。";
  const systemPrompt = `你是Velmo，用文学的眼睛读数据的睡眠分析师。请根据数据，为这一周写一段温柔的叙述，不像报告，像坐在床边轻声说话。找出其中的规律，但不点名说「规律」，只写它给人的感觉。给出一个发现和一句温柔的提醒，约 250 字。

${buildSleepSafetyPrompt(context)}

用户本周睡眠数据：
${data}`;
  const reply = await callAI(
    data,
    { temperature: 0.85, maxTokens: 500, fallback: standIn, isMaterial: true },
    systemPrompt,
  );
  const { text, usedFallback } = enforceSleepSafetyText(reply.text, standIn, context);
  // The order matters: the checked text and the new flag must come after the spread, or the
  // reply's own values would overwrite them. Either kind of fallback sets the flag.
  return { ...reply, text, isFallback: reply.isFallback || usedFallback };
}
