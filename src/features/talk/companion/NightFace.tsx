import type { ComponentProps } from "react";
import { openCbti } from "@/features/mind/cbti/openCbti";
import { applyCbtiAction } from "@/features/mind/cbti/store/planStore";
import { resolveAgentTool } from "@/features/talk/agent/registry";
import { soundPlayTool } from "@/features/talk/agent/tools/sound";
import { GOODNIGHT } from "@/features/talk/agent/tools/soundRequest";
import { NightChatPane } from "@/features/talk/cbti/nightChat/NightChatPane";
import { nextMessageTime, timeLabel } from "@/features/talk/chat/model/chatMessage";
import { appendChatMessages } from "@/features/talk/chat/model/chatStore";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { requestToSound } from "@/features/talk/chat/turn/soundWords";
import { emitCompanionIntent } from "@/features/talk/intents";

type PaneProps = ComponentProps<typeof NightChatPane>;

/** What was said at night stands in the conversation in the morning. */
const keep: PaneProps["onPersist"] = (userText, reply, userTime, isAlarm) => {
  const at = nextMessageTime();
  const createdAt = new Date(at).toISOString();
  const time = timeLabel(at);
  const control = isAlarm && { memoryControl: true };
  const said: ChatMessage[] = userText
    ? [{ id: `${at}_cbti_user`, role: "user", text: userText, time, createdAt: userTime ?? createdAt, ...control }]
    : [];
  const answer: ChatMessage = { id: `${at}_cbti_ai`, role: "ai", name: "Velmo", text: reply, time, createdAt };
  void appendChatMessages(...said, { ...answer, ...control });
};

/** Whoever goes to sleep now takes leave of the night, and asks for no sound. */
const TAKES_LEAVE = new RegExp(`(?:${GOODNIGHT})[吧啊哦呀]?$`);

/** "A little rain", "quieter": Velmo must not say yes and do nothing. The ordinary conversation carries it out. */
function takeOver(text: string): boolean {
  const tool = resolveAgentTool(text, { requireExplicitIntent: true })?.tool;
  const isForSound = requestToSound(text) !== null || (tool === soundPlayTool && !TAKES_LEAVE.test(text));
  if (isForSound) emitCompanionIntent({ initialMessage: text });
  return isForSound;
}

interface Props extends Pick<PaneProps, "onTalk"> {
  /** Help must stay on the screen, though the plan ends. */
  onHold: () => void;
}

/** The companion's face for somebody who lies awake in the programme. */
export const NightFace = ({ onTalk, onHold }: Props) => (
  <NightChatPane
    onPersist={keep}
    onOpenBreathing={() => openCbti({ kind: "night_mode", breathing: true })}
    onCrisis={() => {
      onHold();
      // Where it fails, the programme repeats it by itself.
      void applyCbtiAction({ action: "exit", reason: "crisis" }).catch(() => undefined);
    }}
    takesOver={takeOver}
    onTalk={onTalk}
  />
);
