import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import { buildDepartureMessage } from "@/features/mind/dreams/proxy/letterText";
import { changeReport, findReport, standinReports } from "@/features/mind/dreams/proxy/standinStore";
import type { StandinMission, StandinReport } from "@/features/mind/dreams/proxy/types";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { nextMessageTime, velmoMessage } from "@/features/talk/chat/model/chatMessage";
import {
  appendChatMessages,
  changeChatMessages,
  currentChatMessages,
  loadChatMessages,
} from "@/features/talk/chat/model/chatStore";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { toLetter } from "../cards/read";

/** The message of a letter has the same name at each try and on every phone: it comes once. */
const messageIdOf = ({ id }: StandinReport): string => `${id.replace("report_", "")}_standin`;
const isInTalk = (letter: StandinReport): boolean => currentChatMessages().some(({ id }) => id === messageIdOf(letter));

function letterMessage(letter: StandinReport): ChatMessage {
  const text = letter.isAutonomous
    ? "Velmo自己续了一集梦——你没吩咐，她替你接着走了下去。"
    : "Velmo回来了，梦境来信和插画都在这里～";
  return velmoMessage({ id: messageIdOf(letter), text, standinReport: toLetter(letter) });
}

/** Brings the letter into the conversation. Answers whether it was news there. */
export async function postLetter(letter: StandinReport): Promise<boolean> {
  await loadChatMessages();
  if (!findReport(letter.id)) return false;
  const isNews = !isInTalk(letter);
  const message = letterMessage(letter);
  const isStored = await changeChatMessages((list) =>
    list.some(({ id }) => id === message.id) ? list : [...list, message],
  );
  if (isStored) await changeReport(letter.id, { isPosted: true });
  if (isNews) void incrementCompanionMessages();
  return isNews;
}

/** The oldest letter that the user has not had yet. */
export function findWaitingLetter(): StandinReport | null {
  const waiting = standinReports.get().filter(({ isPosted }) => isPosted === false);
  // These letters have arrived, but the app ended before it noted that.
  for (const letter of waiting.filter(isInTalk)) void postLetter(letter);
  return waiting.findLast((letter) => !isInTalk(letter)) ?? null;
}

/** Velmo says that she leaves. */
export function postDeparture(mission: StandinMission, suffix: string, text = buildDepartureMessage(mission)): void {
  const at = nextMessageTime();
  void appendChatMessages(velmoMessage({ id: `${at}_${suffix}`, text }, at));
}

/** Brings a reading into the conversation. */
export function postInterpretation(session: DreamInterpretSession): void {
  const at = nextMessageTime();
  const text = "我帮你拆开了这个梦。可以一层一层慢慢读。";
  void appendChatMessages(velmoMessage({ id: `${at}_interpret`, text, dreamInterpret: { ...session } }, at));
}
