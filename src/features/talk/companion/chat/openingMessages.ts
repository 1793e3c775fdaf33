import type { CircadianState } from "@/features/mind/velmo/persona/circadian";
import { mustNotHurryToBed } from "@/features/nights/sleep/lyingAwake";
import { nextMessageTime, RISING_ID, timeLabel, velmoMessage } from "@/features/talk/chat/model/chatMessage";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import type { SleepPersona } from "@/features/user/profile/types";

export const WELCOME_ID = "welcome";

interface WelcomeFacts {
  persona: SleepPersona | null;
  circadian: CircadianState;
  sleepScore?: number;
  sleepDurationMinutes?: number;
  subjectiveEstimated?: boolean;
}

const CONCERNS: Record<string, string> = {
  racing_mind: "脑子停不下来的时候，可以先跟我说说今天最放不下的一件事。",
  onset: "躺下很久才睡着的话，我们可以试试呼吸或睡前仪式。",
  maintenance: "睡不深、容易醒，我们可以一起看看最近的数据。",
  early_wake: "醒得太早往往和身体节奏有关，愿意的话聊聊你的作息。",
  irregular: "作息不太规律也没关系，我们从今晚这一小步开始。",
};

const velmoSays = (id: string, paragraphs: (string | undefined)[]): ChatMessage =>
  velmoMessage({ id, text: paragraphs.filter(Boolean).join("\n\n") });

function lastNightLine({ sleepScore, sleepDurationMinutes, subjectiveEstimated }: WelcomeFacts): string | undefined {
  if ((sleepScore ?? 0) >= 85 && (sleepDurationMinutes ?? 0) >= 420 && !subjectiveEstimated) {
    return "昨晚睡得很不错，今天可以慢慢开始。";
  }
  // A night that has only a check-in has no length.
  const isShort = (sleepDurationMinutes || 420) < 420;
  const isPoor = sleepScore !== undefined && sleepScore > 0 && sleepScore <= 60;
  return isShort || isPoor ? "昨晚好像有点辛苦…今晚我陪你慢慢放松。" : undefined;
}

/** The first words of an empty conversation. */
export function buildWelcomeMessage(facts: WelcomeFacts): ChatMessage {
  const { persona, circadian } = facts;
  const { greeting } = circadian;
  const name = persona?.completedAt ? persona.nickname : undefined;
  const opening = name
    ? `${name}，${greeting || "晚上好，我在这儿。"}`
    : greeting || "你好呀，我是Velmo，你的专属睡眠 AI 伴侣。";
  const concern = persona?.mainConcern
    ? CONCERNS[persona.mainConcern]
    : "有什么睡眠问题尽管问我，比如睡不着怎么办、怎么提高深睡质量。";
  return velmoSays(WELCOME_ID, [opening, lastNightLine(facts), concern]);
}

/** What Velmo says when it gets up, with the notes that were left for it. */
export function buildRisingChatMessage({ greeting, mood }: CircadianState, notes: string[]): ChatMessage {
  // The greeting may have quoted one of the notes already.
  const unsaid = notes.filter((note) => !greeting.includes(`「${note}」`));
  const list = unsaid.map((note) => `· ${note}`).join("\n");
  const at = nextMessageTime();
  const message = velmoSays(`${RISING_ID}${at}`, [
    greeting || "我睡醒啦～",
    unsaid.length === 0 ? undefined : `另外看到你留了 ${unsaid.length} 张便签：\n${list}`,
    mood === "worn_out" ? `（我有点疲惫…你最近也辛苦了${mustNotHurryToBed() ? "" : "，今晚早点休息吧"}。）` : undefined,
  ]);
  return { ...message, time: timeLabel(at), createdAt: new Date(at).toISOString() };
}
