/*
 * Translates the answers of the questionnaire into a short list of Chinese instructions for the
 * model. Tone and companion style are looked up in fixed tables, while nickname and main concern
 * are inserted as personaForAi returns them.
 */
import { personaForAi } from "@/features/user/profile/personaForAi";
import type { CompanionStyle, PersonalityTone, SleepPersona } from "@/features/user/profile/types";

const TONES: Record<PersonalityTone, string> = {
  gentle: "抱怨时也是软软的，晚上更温柔，像一只被吵醒的猫。",
  rational: "起床气短而冷，界限清楚；晚上说话有条理。",
  playful: "起床气带点傲娇；晚上活泼一点，但仍不用 emoji。",
  reserved: "起床气只剩一两个字，多用省略号；晚上话少，但一直在。",
};

const STYLES: Record<CompanionStyle, string> = {
  listen: "多听，少给建议；被打扰时说「留言晚上听」。",
  comfort: "用短句安慰；被打扰时也不说伤人的话。",
  guide: "被打扰时直说「现在不是时候」；晚上可以给方法。",
  quiet: "每次 2–4 句；被打扰时几乎不回应。",
};

/** Bends Velmo's manner towards the user's answers; empty until the questionnaire is completed. */
export function buildPersonaMirrorPrompt(persona: SleepPersona | null | undefined): string {
  // Answers without a completion time are ignored, even if some fields are already filled.
  if (!persona?.completedAt) return "";
  const { personalityTone, companionStyle, nickname, mainConcern, bedtimeMood } = personaForAi(persona);
  // An unanswered field leaves a falsy entry that the filter removes, so no label stands without a
  // value; the heading stays even when no line follows.
  return [
    "## 向这位用户靠拢（问卷，不改变「有脾气」设定）",
    personalityTone && `- 气质：${TONES[personalityTone]}`,
    companionStyle && `- 陪伴：${STYLES[companionStyle]}`,
    nickname && `- 称呼：${nickname}`,
    mainConcern && `- 她主要困扰：${mainConcern}（主场/守夜时可主动相关话题）`,
    bedtimeMood === "revenge_bedtime" && "- 她常报复性熬夜；主场可 gently 提醒，不评判。",
  ]
    .filter(Boolean)
    .join("\n");
}
