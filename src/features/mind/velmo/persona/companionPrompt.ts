import { cutText } from "@/core/cutText";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { personaForAi } from "@/features/user/profile/personaForAi";
import { LABELS } from "@/features/user/profile/personaOptions";
import { buildPersonaSystemPrompt } from "@/features/user/profile/personaPrompt";
import type { SleepPersona } from "@/features/user/profile/types";
import type { ChatStyle, ChatStyleMode } from "./chatStyleTypes";
import {
  buildConsultDynamicExamplesBlock,
  buildConsultPersonaHint,
  CONSULT_NEGATIVE_EXAMPLES,
  CONSULT_PROFESSIONAL_CHARACTER,
  CONSULT_PROFESSIONAL_FRAMEWORK,
} from "./consultPrompts";
import { buildMemoryPromptBlock } from "./memoryPromptBlock";
import type { PersonalitySnapshot } from "./personalitySnapshot";
import { buildCharacterPrompt, type PersonaPromptScene } from "./personaPrompt";
import { describePresentTime } from "./presentTime";
import { buildChatStylePromptBlock, type ChatStyleMeta } from "./stylePrompt";

/** All lengths are in UTF-16 code units, as the server counts them. */
export const COMPANION_PROMPT_BUDGET = 11_500;
const LONGEST_HEALTH = 4200;
const LONGEST_USER_CONTEXT = 3500;
const RESERVE = 4;
const SMALLEST_SECTION = 200;
const SEPARATOR = "\n\n";
const CUT_MARK = "\n…（摘要已截断）";

export interface PromptSection {
  /** The section's name, for orientation only. */
  label: string;
  body: string;
  /** Never cut, whatever its length. */
  required?: boolean;
}

export interface CompanionPromptInput {
  style: ChatStyle;
  styleMeta: ChatStyleMeta;
  snapshot: PersonalitySnapshot;
  scene?: PersonaPromptScene;
  persona: SleepPersona | null;
  pendingNotes: readonly string[];
  memories?: readonly MemoryEntry[];
  /** Left out where the reply isn't about the user's own nights; empty where nothing is known of them. */
  healthCtx?: string;
  userMessage?: string;
  userContextBlock?: string;
  /** The user spoke of danger a short while ago. */
  isAfterAlarm?: boolean;
  /** He took back since what had been taken for danger. */
  isAlarmTakenBack?: boolean;
}

export const SLEEP_DATA_ANCHOR_PROMPT = `## 睡眠数据锚定（陪伴 / 解惑 / 专业均须遵守）
回答任何关于用户身体、睡眠、情绪或症状的内容之前，先查看下方的【用户健康摘要】和问卷画像。
1. 能关联就必须关联：至少点出一个具体依据（日期、趋势或问卷条目），不要当作数据不存在。
2. 数据不足时直说，例如「我这边还没有你的睡眠记录」「暂无监测数据」，再依据用户的描述回答，不用空话填充。
3. 数据和用户的说法不一致时，温和地核对，以用户的感受为准，不责怪。
4. 绝不编造没有的数据，绝不把健康参考说成医学诊断。
5. 追问时不问数据已经回答的事（摘要已显示反复早醒，就不要再问「最近睡得好吗」）；只问数据看不到的关键缺口，一次最多一个问题。
6. 纯闲聊（梦、孤独、与身体无关的日常感受）可以不提数据；一旦说到症状或健康，就必须锚定数据。`;

const HEALTH_LEFT_OUT = "【用户健康摘要】本轮没有附上，不代表没有记录：不引用睡眠数字，也不说用户没有数据。";
const NO_HEALTH_DATA = "【用户健康摘要】暂无监测数据。须明确说明数据不足，不得编造。";

/** A dream that is told without these words sounds like a day of terror, and the ear takes it for one. */
export const ASKING_FOR_DREAMS = "请用户讲梦时，请他从「我梦见」讲起。";

export const AFTER_ALARM = `## 刚才的安全提示（先于下面的一切）
不久前，用户说了可能关系到生命安全的话，应用已给出求助方式，用户把提示收起了。原话不在对话里，不要猜，也不要复述。
- 还没有确认过的话，这一轮先用一句话温和地问：现在安全吗，身边有没有人。
- 用户说没事就相信，照常聊；仍有危险，就请他马上拨打当地急救电话，或叫身边的人过来；有人要伤害他，就请他报警。
- 在确认之前不开玩笑、不催睡、不给睡眠建议。`;

const AFTER_MISTAKE = `## 刚才的误会（先于下面的一切）
不久前，应用把用户的话当成了危险，给出了求助方式。用户说不是那么回事，或者已经过去了。原话就在对话里，按他说的理解。
- 听错了，应用已经认了，不用再道歉。照常聊，回应他本来想说的；不再追问是否安全，也不复述那些吓人的话。
- 他又说到眼前的危险，就请他马上求助。`;

const EXPLAIN_CHARACTER =
  "你是「Velmo」，帮用户把事情弄明白的伙伴。本轮是**解惑**：先回答，再讲相关机制；一般性问题直接回答，只有真正相关时才引用用户已授权的个人数据；语气温暖，不堆术语。";

export function styleTemperature(style: ChatStyleMode): number {
  if (style === "consult") return 0.38;
  return style === "explain" ? 0.68 : 0.85;
}

export function buildCompactPersona(persona: SleepPersona | null | undefined): string {
  if (!persona?.completedAt) return "";
  const { nickname, sleepType, mainConcern, gender, ageRange } = personaForAi(persona);
  return [
    "## 用户画像（内化，勿复述问卷）",
    nickname && `称呼：${nickname}`,
    sleepType && `睡眠类型：${sleepType}`,
    mainConcern && `主要困扰：${LABELS.mainConcern[mainConcern]}`,
    gender !== "secret" && `性别：${LABELS.gender[gender]}`,
    ageRange !== "secret" && `年龄：${LABELS.ageRange[ageRange]}`,
  ]
    .filter(Boolean)
    .join("\n");
}

/** Required sections first, then as many of the others as the budget holds; the last one may be cut. */
export function fitSections(sections: readonly PromptSection[]): string {
  const bodies = sections.filter(({ required }) => required).map(({ body }) => body);
  let used = bodies.reduce((sum, body) => sum + body.length + SEPARATOR.length, 0);
  for (const { body, required } of sections) {
    if (required) continue;
    const room = COMPANION_PROMPT_BUDGET - used - RESERVE;
    if (room < SMALLEST_SECTION) break;
    const fitted = body.length <= room ? body : cutText(body, room) + CUT_MARK;
    bodies.push(fitted);
    used += fitted.length + SEPARATOR.length;
  }
  return bodies.join(SEPARATOR);
}

function userContextSection(block = ""): PromptSection {
  const facts = cutText(block.trim(), LONGEST_USER_CONTEXT);
  const heading = "## Velmo对你的了解（来自统一用户上下文，内化勿复述）";
  return { label: "userContext", body: facts && `${heading}\n${facts}` };
}

const dayAttitudeSection = ({ mode }: PersonalitySnapshot): PromptSection => ({
  label: "mode",
  body: `## 昼夜态度\n当前：${mode}。专业/解惑的任务优先，不注入起床气、守夜少说话或拒绝建议等角色规则。`,
  required: true,
});

/** The model's words do nothing: a wish that no tool took is done by short words that one takes. */
export const WHAT_THE_APP_DOES = `## 你的话不会让事情发生
应用能替用户做：放、换、调、关助眠声音，给声音定时；讲你自己的睡前故事；带着做呼吸或身体扫描；看睡眠记录和报告；记住、找出、忘掉他说的事；记梦、解梦；连设备，测心率和血氧。问你会做什么，就从这里挑几样说。
- 只有对话里写着已经做了的，才是做了。不说「好，帮你关掉」「半小时后我停」「我记下了」。
- 他想要其中一样，就给他那句短话，他一说就做，例如：说「小声点」、「半小时后停」、「关掉声音」、「放雨声」、「讲个故事」、「带我做呼吸」、「昨晚睡得怎么样」、「记住：明天带伞」。一次只给一句。
- 这些以外的（开关灯、打电话、查天气、叫人）做不了，直说。`;

/** The one system prompt of a reply in the companion's chat. */
export function assembleCompanionSystemPrompt(input: CompanionPromptInput): string {
  const { style, snapshot, scene, persona, pendingNotes, memories = [], healthCtx, userMessage = "" } = input;
  const health =
    healthCtx === undefined ? HEALTH_LEFT_OUT : cutText(healthCtx.trim(), LONGEST_HEALTH) || NO_HEALTH_DATA;
  const opening = (...character: PromptSection[]): PromptSection[] => [
    ...(input.isAfterAlarm ? [{ label: "alarm", body: AFTER_ALARM, required: true }] : []),
    ...(input.isAlarmTakenBack ? [{ label: "mistake", body: AFTER_MISTAKE, required: true }] : []),
    { label: "style", body: buildChatStylePromptBlock(style, input.styleMeta), required: true },
    ...character,
    { label: "anchor", body: SLEEP_DATA_ANCHOR_PROMPT, required: true },
    { label: "dreams", body: ASKING_FOR_DREAMS, required: true },
    { label: "now", body: describePresentTime(), required: true },
    { label: "deeds", body: WHAT_THE_APP_DOES, required: true },
    { label: "health", body: health, required: true },
    userContextSection(input.userContextBlock),
  ];
  const closing: PromptSection[] = [
    dayAttitudeSection(snapshot),
    { label: "persona", body: buildCompactPersona(persona) },
  ];
  // Before all else that may be cut: what Velmo was asked to remember must reach her.
  const memory: PromptSection = { label: "memory", body: buildMemoryPromptBlock(memories) };
  if (style === "consult") {
    const clinical = `${CONSULT_PROFESSIONAL_FRAMEWORK}\n\n${CONSULT_NEGATIVE_EXAMPLES}`;
    return fitSections([
      ...opening(
        { label: "character", body: CONSULT_PROFESSIONAL_CHARACTER, required: true },
        { label: "clinical", body: clinical, required: true },
        memory,
      ),
      { label: "examples", body: buildConsultDynamicExamplesBlock(userMessage, persona) },
      { label: "personaHint", body: buildConsultPersonaHint(persona) },
      ...closing,
    ]);
  }
  if (style === "explain") {
    const character: PromptSection = { label: "character", body: EXPLAIN_CHARACTER, required: true };
    return fitSections([...opening(character, memory), ...closing]);
  }
  const character = buildCharacterPrompt(snapshot, scene, persona, pendingNotes, memories);
  return fitSections([
    ...opening({ label: "character", body: character, required: true }),
    { label: "persona", body: persona?.completedAt ? buildPersonaSystemPrompt(persona) : "" },
  ]);
}
