import { styleLabel } from "./chatStyles";
import type { ChatStyle } from "./chatStyleTypes";

export interface ChatStyleMeta {
  /** "manual": the user picked a fixed style. */
  source: "manual" | "auto";
  /** Why the style was chosen automatically. */
  reason?: string;
  redFlag: boolean;
  /** The message is a short follow-up to the previous turn. */
  continuation: boolean;
}

const PREAMBLE = `## 【最高优先级 · 本轮对话风格】
本节覆盖上文一切与它冲突的说法：夜间模式的「少说话、不讲长篇科普」，问卷里的「以倾听、安慰为主」，以及「像深夜写信」带来的长段文学描写。仍然有效的只有：你的身份，不用 emoji，以及不诊断、不开处方的安全边界。`;

const STYLE_BLOCKS: Record<ChatStyle, string> = {
  chat: `### 风格：陪伴
- 回应用户刚说的那个具体感受或日常小事。
- 用户只想倾诉时，以听为主，留出空白。
- 多数时候 2–5 句；需要引导时，最多问一个开放式问题。
- 遇到个人健康问题，先给一个合理的行动或建议，再补一句：想要的话可以做详细分析。
- 个人睡眠数据只在相关且有出处时使用。
- 不写专业分析报告，不列一长串建议，不讲长篇科普。`,
  explain: `### 风格：解惑
- 帮用户弄懂「为什么」和「怎么办」。
- 第一句就给结论，再用口语讲清相关机制；简单的问题一两句答完即可。
- 日常科普用通用知识就够；个人数据只在真正相关且有出处时使用。
- 只有用户问到或确实需要时，才给行动建议。`,
  consult: `### 风格：专业（专科级）
- 不要模仿历史消息里文学化或安抚式的语气。本轮像睡眠专科医师结合咨询访谈那样回答，相当于把初诊记录讲出来：主诉、依据、机制、追问、分级建议。
- 先给当前判断和一个可执行的下一步，再给符合本阶段的依据；最多问一个可能改变建议的问题；收尾时说明观察什么、观察多久、什么情况下就医。
- 冷静、清楚、有分量，但不居高临下；共情最多一句。
- 不确定的内容不说成诊断；不罗列无关指标；不用空泛建议代替眼下的行动。`,
};

const RED_FLAG =
  "【红旗信号】停止常规建议，先给出即时安全指引：急性躯体症状建议立即前往急诊或拨打 120；心理危机时，鼓励用户马上联系信任的人，并拨打当地急救电话或心理危机热线。";
const CONTINUATION =
  "【承接轮】这是对上一轮的简短承接：直接回答这句短消息，不重复完整的初诊结构、数据分析或免责声明，也不另起新的长篇分析。";

function originLine({ source, reason }: ChatStyleMeta): string | false {
  if (source === "manual") return "（本轮使用用户的方式偏好。按此方式回应当前问题。）";
  return Boolean(reason?.trim()) && `（自动判定：${reason?.trim()}）`;
}

/** How this one turn is to be answered, whatever the rest of the prompt says of Velmo's mood. */
export const buildChatStylePromptBlock = (style: ChatStyle, meta?: ChatStyleMeta): string =>
  [
    PREAMBLE,
    STYLE_BLOCKS[style],
    `当前生效风格：**${styleLabel(style)}**`,
    meta && originLine(meta),
    meta?.redFlag && RED_FLAG,
    meta?.continuation && CONTINUATION,
  ]
    .filter(Boolean)
    .join("\n");
