/*
 * Holds Velmo's ready-made lines and picks one at random for a greeting, a tap, a refusal to chat
 * or a forced waking. Most tables are keyed by the personality tone in the user's profile, the
 * refusals by the companion style, and a missing profile gets a default. `buildGreeting` puts a
 * waiting note before the ordinary greeting and may end up with no words at all.
 */
import { pickOne } from "@/core/random";
import type { CompanionStyle, PersonalityTone, SleepPersona } from "@/features/user/profile/types";
import { FORCED_WAKE_COST } from "./forcedWake";
import type { CompanionMood, PersonaMode } from "./types";

/** What Velmo says by itself, in the manner that the user asked for. */
type ByTone = Record<PersonalityTone, readonly string[]>;
type Persona = SleepPersona | null | undefined;

const NIGHT_GREETINGS: ByTone = {
  gentle: ["夜深了，我在这里。", "睡不着？我听着。"],
  rational: ["深夜模式。简短说。", "还醒着？说说看。"],
  playful: ["半夜还找我…我陪。", "月亮在，我也在。"],
  reserved: ["……在。", "嗯。"],
};
const MORNING_GREETINGS = ["……早安……刚醒……", "……捕梦网还挂着……你也在啊……"];

/**
 * Partial on purpose of the lookup: a mode without an entry makes `mirrorGreeting` return null,
 * and callers must handle that.
 */
const GREETINGS: Partial<Record<PersonaMode, ByTone>> = {
  spotlight: {
    gentle: ["在呢。月亮出来了，今晚陪你慢慢聊。", "晚上好…我精神很好，你说。"],
    rational: ["在。说吧，今晚想聊什么？", "在线。睡眠还是随便聊聊？"],
    playful: ["在！你可算来了～", "今晚我超精神，放马过来！"],
    reserved: ["嗯。我在。", "在。说。"],
  },
  stretching: {
    gentle: ["……刚睡醒…你来了啊。", "伸个懒腰…今天怎么样？"],
    rational: ["苏醒了。有事说。", "傍晚了，我上线。"],
    playful: ["哈啊——你抓到我刚醒！", "睡足了起来活动筋骨～"],
    reserved: ["……醒了。", "嗯，在。"],
  },
  night_watch: NIGHT_GREETINGS,
  silent_guard: NIGHT_GREETINGS,
  dreamy: {
    gentle: MORNING_GREETINGS,
    rational: MORNING_GREETINGS,
    playful: MORNING_GREETINGS,
    reserved: MORNING_GREETINGS,
  },
};

/** Velmo is tired by day because of its own hours: that says nothing about how the user slept. */
const TIRED_GREETING = "有一点点困…但还能陪你。";
/**
 * In other modes, dreamy and silent_guard among them, a waiting note isn't mentioned and the
 * ordinary greeting is used.
 */
const DELIVERS_NOTES: readonly PersonaMode[] = ["stretching", "spotlight", "night_watch"];

const GRUMPY_TAPS: ByTone = {
  gentle: ["唔…别闹嘛…我在睡觉…", "……让我再睡五分钟…", "晚上再来好不好…"],
  rational: ["现在不是聊天时间。", "有事留言，晚上我在。", "……zzZ。"],
  playful: ["烦死了！……你快说，说完我继续睡。", "又戳我！……好吧一句。", "哼，打扰我休假…"],
  reserved: ["……", "zzZ…", "……别吵。"],
};
/**
 * The rational line promises a chat after seven in the evening, the hour at which the active phase
 * begins in `circadian.ts`. If that hour moves, this text must follow.
 */
const ESCALATED_TAPS: ByTone = {
  gentle: ["真的啦…我好困…", "再戳我要生气了哦…（并没有）"],
  rational: ["请停止。晚上七点后再聊。", "第三次了。留言。"],
  playful: ["再戳我报警了（并没有）！", "你完了…晚上我要讨回来。"],
  reserved: ["……", "（装死）"],
};
const REFUSALS: Record<CompanionStyle, readonly string[]> = {
  listen: ["现在不聊…留言吧，晚上我听。", "……好困。留言。"],
  comfort: ["别吵我…晚上再来，我陪你。", "我在睡觉…便签给我就好。"],
  guide: ["现在不是聊这个的时候。晚上见。", "睡眠问题晚上说，我现在下班。"],
  quiet: ["……zzZ", "（不理）"],
};
/**
 * The price in the gentle line is filled in from `FORCED_WAKE_COST`, so it follows the constant.
 * The five minutes in other lines are plain text and don't follow anything.
 */
const FORCED_WAKE_LINES: ByTone = {
  gentle: ["哼…是你把我摇醒的…快说…", `……${FORCED_WAKE_COST} 点能量…好贵……说吧。`],
  rational: ["被迫上线。长话短说。", "五分钟。计时开始。"],
  playful: ["你完了…把我吵醒…快说快说！", "哼！……好吧我听着…"],
  reserved: ["……嗯？……说。", "……五分钟。"],
};
const SHAKE_WAKE_LINES: ByTone = {
  gentle: ["别晃了…头晕…有事快说…", "……再摇要晕了……说吧。"],
  rational: ["请停止晃动。已上线。长话短说。", "……物理干扰。说重点。"],
  playful: ["喂！别摇了！脑壳疼！", "你当摇奶茶啊…我醒了…快说！"],
  reserved: ["……别晃……晕……", "……嗯……说。"],
};
const PEEK_LINES = { caught: ["……就一眼。", "被你发现了…", "唔…", "别吵我…"] };

/**
 * Without a persona or a tone the gentle lines are used. `ByTone` requires a list for each tone,
 * so the lookup finds one.
 */
const inTone = (lines: ByTone, persona: Persona): string => pickOne(lines[persona?.personalityTone ?? "gentle"]);

export function mirrorGreeting(mode: PersonaMode, persona: Persona): string | null {
  const lines = GREETINGS[mode];
  return lines ? inTone(lines, persona) : null;
}

/** May be empty. */
export function buildGreeting(
  mode: PersonaMode,
  mood: CompanionMood,
  [note]: readonly string[],
  persona: Persona,
  leftOn = "白天",
): string {
  // Only the first note is quoted, however many wait. An empty list or an empty first note falls
  // through to the greeting.
  if (note && DELIVERS_NOTES.includes(mode)) {
    return `你${leftOn}留的便签我看到了：「${note}」——现在有空了，跟我说说吧。`;
  }
  // The tired line is reached only in modes that have no greeting of their own; with any other
  // mood such a mode yields an empty string.
  return mirrorGreeting(mode, persona) ?? (mood === "tired" ? TIRED_GREETING : "");
}

export const mirrorGrumpyTap = (persona: Persona, escalated = false): string =>
  inTone(escalated ? ESCALATED_TAPS : GRUMPY_TAPS, persona);
/**
 * Refusals go by companion style, not by tone, and default to "comfort".
 */
export const mirrorGrumpyRefuseChat = (persona: Persona): string =>
  pickOne(REFUSALS[persona?.companionStyle ?? "comfort"]);
export const mirrorForcedWakeLine = (persona: Persona): string => inTone(FORCED_WAKE_LINES, persona);
export const mirrorShakeWakeLine = (persona: Persona): string => inTone(SHAKE_WAKE_LINES, persona);
export const getPeekCaughtLine = (): string => pickOne(PEEK_LINES.caught);
