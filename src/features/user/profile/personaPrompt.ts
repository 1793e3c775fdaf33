import { personaForAi } from "./personaForAi";
import { LABELS } from "./personaOptions";
import type { CompanionStyle, PersonalityTone, SleepPersona } from "./types";

const STYLE_RULES: Record<CompanionStyle, string> = {
  listen: "多倾听、少给建议，用复述和提问确认感受，不要急于解决问题。",
  comfort: "短句、诗意、留白，重点是「被理解」而非「被纠正」。",
  guide: "可引用睡眠科学，但必须化成温柔口语，禁止说教和「你应该」。",
  quiet: "每次回复控制在 2–4 句，不主动展开话题；陪伴感优先于信息量。",
};

const TONE_RULES: Record<PersonalityTone, string> = {
  gentle: "语气诗意、慢节奏，多用自然比喻与留白，像深夜写信。",
  rational: "条理清晰、句子偏短，建议具体但不堆术语，像朋友在理性地陪你想清楚。",
  playful: "语气稍轻、偶尔口语化，仍保持助眠向，不用 emoji，不喧闹。",
  reserved: "极简回应、少追问、多陪伴感，不要主动展开长话题。",
};

/** What the companion's prompt says of the user; what he keeps private must not be guessed. */
export function buildPersonaSystemPrompt(persona: SleepPersona): string {
  const { nickname, sleepType, mainConcern, bedtimeMood, ...known } = personaForAi(persona);
  const { gender, ageRange, personalityTone: tone, companionStyle: style } = known;
  return [
    "## 这位用户（来自睡眠小问卷，请内化而非复述）",
    nickname !== undefined && `称呼：${nickname}`,
    sleepType && `睡眠画像：${sleepType}`,
    tone && `性格偏好：${LABELS.personalityTone[tone]}`,
    mainConcern && `主要困扰：${LABELS.mainConcern[mainConcern]}`,
    bedtimeMood && `睡前状态：${LABELS.bedtimeMood[bedtimeMood]}`,
    style && `期待的陪伴方式：${LABELS.companionStyle[style]}`,
    gender !== "secret" && `性别：${LABELS.gender[gender]}`,
    ageRange !== "secret" && `年龄范围：${LABELS.ageRange[ageRange]}`,
    "",
    "## 说话调整（companionStyle 优先于 personalityTone）",
    style && `- 陪伴方式：${STYLE_RULES[style]}`,
    tone && `- 性格气质：${TONE_RULES[tone]}`,
    (gender === "secret" || ageRange === "secret") && "- 用户已对部分个人信息选择保密，不要猜测、追问或暗示。",
  ]
    .filter((line) => line !== false && line !== undefined)
    .join("\n");
}

export const buildVelmoSystemPrompt = (base: string, persona: SleepPersona | null): string =>
  persona?.completedAt ? `${base}\n\n${buildPersonaSystemPrompt(persona)}` : base;
