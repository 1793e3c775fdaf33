import { AFTER_ALARM, ASKING_FOR_DREAMS } from "@/features/mind/velmo/persona/companionPrompt";
import { wasAlarmedLately } from "@/features/talk/chat/routing/howThingsStand";
import { NIGHT_CHAT_PROMPT_MARKER } from "@/features/user/planMode/planText";
import type { NightChatContext } from "./types";

const TRACKS: Readonly<Record<string, string>> = { full: "完整轨", gentle: "温和轨" };
const EMPATHY = "只写一句共情的话（不超过 30 个字），不给建议，不重复用户原话。只输出这一句。";
/** The answer is then caught, and help takes its place. */
const SECOND_EAR = "听出用户可能想伤害自己（哪怕说得很隐晦），别的都不说，只问：你是不是有伤害自己的念头？";
const REPLY =
  "回复最多三句、90 字以内：先接住情绪一句，再从这些做法里选一个引导一句——困了再回床，没困就先做点安静无聊的事；放一段呼吸引导；把担心记下来留到白天的担心时间；起身换个暗一点的地方坐一会儿。可以再加一句收住。";

export function nightSystemPrompt(context: NightChatContext, tier: "tier2" | "tier3"): string {
  const { planWeek, track, leaveBedHm, userMessageCount } = context;
  return [
    NIGHT_CHAT_PROMPT_MARKER,
    "你是Velmo，凌晨陪用户待一会儿，不是医生，不是老师。",
    `用户在 6 周睡眠节律计划里：第 ${planWeek ?? 1} 周，${TRACKS[track ?? ""] ?? "基线周"}。`,
    leaveBedHm ? `今晚设备记到的离床时刻：${leaveBedHm}。` : "今晚没有设备离床记录。",
    `这次夜间对话已进行 ${userMessageCount} 轮。`,
    "禁止：上下文以外的任何时刻、时长、数字；上床时间建议或「再躺一会儿就能睡着」；诊断、疾病名称、药物、保健品；长篇解释、连续追问、反问为什么睡不着；「一定会好」「马上就能睡着」类保证。",
    "语气温和、简短、口语，不用「你应该」。",
    tier === "tier2" ? EMPATHY : REPLY,
    ASKING_FOR_DREAMS,
    SECOND_EAR,
    ...(wasAlarmedLately() ? [AFTER_ALARM] : []),
  ].join("\n");
}
