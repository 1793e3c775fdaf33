import { toSimplified } from "@/core/simplified";
import { personaForAi } from "@/features/user/profile/personaForAi";
import type { MainConcern, SleepPersona } from "@/features/user/profile/types";

export type ConsultSymptomTopic =
  "psych_rumination" | "headache" | "palpitation" | "anxiety" | "onset" | "maintenance" | "early_wake" | "general";

/** The first match decides: somebody who can't sleep for brooding is asked about the brooding. */
const KEYWORDS: readonly [ConsultSymptomTopic, RegExp][] = [
  ["psych_rumination", /心理|是不是.*问题|有没有病|老想着|放不下|五百万|中奖/],
  ["headache", /头疼|头痛|太阳穴|颅|脑袋.*疼/],
  ["palpitation", /心慌|心悸|胸闷|心跳|喘不上/],
  ["anxiety", /焦虑|紧张|担心|害怕|胡思乱想|反刍|停不下来|压力大|抑郁|低落|想哭/],
  ["onset", /躺很久|睡不着|入睡难|难入睡|辗转|上床.*久/],
  ["maintenance", /睡不深|容易醒|浅睡|半夜醒|醒好多次|碎片化/],
  ["early_wake", /早醒|醒太早|凌晨.*醒|比闹钟早/],
];

const CONCERN_TOPICS: Record<MainConcern, ConsultSymptomTopic> = {
  racing_mind: "anxiety",
  onset: "onset",
  maintenance: "maintenance",
  early_wake: "early_wake",
  irregular: "general",
};

export const detectConsultSymptomTopic = (message: string): ConsultSymptomTopic =>
  KEYWORDS.find(([, keywords]) => keywords.test(toSimplified(message.trim())))?.[0] ?? "general";

/** The topic of the message, and a second one that the user's answers or a vague message suggest. */
export function pickConsultSymptomTopics(
  message: string,
  persona: SleepPersona | null | undefined,
): ConsultSymptomTopic[] {
  const detected = detectConsultSymptomTopic(message);
  const topics = new Set([detected]);
  const { mainConcern } = persona?.completedAt ? personaForAi(persona) : {};
  if (mainConcern) topics.add(CONCERN_TOPICS[mainConcern]);
  if (detected === "general" && topics.size === 1) topics.add("anxiety");
  return [...topics];
}
