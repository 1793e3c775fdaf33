import type { ComponentProps } from "react";
import { openCbti } from "@/features/mind/cbti/openCbti";
import { applyCbtiAction } from "@/features/mind/cbti/store/planStore";
import { NightChatPane } from "@/features/talk/cbti/nightChat/NightChatPane";
import { nextMessageTime, timeLabel, velmoMessage } from "@/features/talk/chat/model/chatMessage";
import { appendChatMessages, changeChatMessages } from "@/features/talk/chat/model/chatStore";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { carryOut } from "./carryOut";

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
  void appendChatMessages(...said, velmoMessage({ id: `${at}_cbti_ai`, text: reply, ...control }, at));
};

const takeBack = (userTime: string) =>
  changeChatMessages((list) => {
    const said = list.findIndex(({ role, createdAt }) => role === "user" && createdAt === userTime);
    if (said < 0) return list;
    return list
      .filter(({ role }, index) => role === "user" || index !== said + 1)
      .map((message) => (message === list[said] ? { ...message, memoryControl: true } : message));
  });

interface Props extends Pick<PaneProps, "onTalk"> {
  /** Keeps this face open, so that the help on it stays on the screen though the programme ends. */
  onHold: () => void;
}

/** The companion's face for somebody who lies awake in the programme. */
export const NightFace = ({ onTalk, onHold }: Props) => (
  <NightChatPane
    onPersist={keep}
    onTakeBack={(userTime) => void takeBack(userTime)}
    onOpenBreathing={() => openCbti({ kind: "night_mode", breathing: true })}
    onCrisis={() => {
      onHold();
      // If leaving the programme fails, it is tried again by itself.
      void applyCbtiAction({ action: "exit", reason: "crisis" }).catch(() => undefined);
    }}
    carriesOut={carryOut}
    onTalk={onTalk}
  />
);
