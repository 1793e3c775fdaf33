import type { ComponentProps } from "react";
import { openCbti } from "@/features/mind/cbti/openCbti";
import { applyCbtiAction } from "@/features/mind/cbti/store/planStore";
import { resolveAgentTool } from "@/features/talk/agent/registry";
import { soundPlayTool } from "@/features/talk/agent/tools/sound";
import { GOODNIGHT } from "@/features/talk/agent/tools/soundRequest";
import { startOffered } from "@/features/talk/agent/tools/soundStart";
import { NightChatPane } from "@/features/talk/cbti/nightChat/NightChatPane";
import { nextMessageTime, timeLabel } from "@/features/talk/chat/model/chatMessage";
import { appendChatMessages, changeChatMessages } from "@/features/talk/chat/model/chatStore";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { requestToSound } from "@/features/talk/chat/turn/soundWords";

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

const takeBack = (userTime: string) =>
  changeChatMessages((list) => {
    const said = list.findIndex(({ role, createdAt }) => role === "user" && createdAt === userTime);
    if (said < 0) return list;
    return list
      .filter(({ role }, index) => role === "user" || index !== said + 1)
      .map((message) => (message === list[said] ? { ...message, memoryControl: true } : message));
  });

/** Whoever goes to sleep now takes leave of the night, and asks for no sound. */
const TAKES_LEAVE = new RegExp(`(?:${GOODNIGHT})[吧啊哦呀]?$`);

/** The dark has no cards to choose from: the first sound plays. */
async function playInTheDark(text: string): Promise<string> {
  const answer = await soundPlayTool.run({ text });
  const { payload } = answer;
  const first = payload.kind === "sounds" && !payload.autoPlayId && payload.items[0];
  if (!first) return startOffered(answer);
  const summary = `先放「${first.name}」。想换，说「换一个」。`;
  return startOffered({ summary, payload: { ...payload, autoPlayId: first.id } });
}

/** "A little rain", "quieter": done at once, and answered without a bright screen. Null for all other talk. */
function carryOut(text: string): Promise<string> | null {
  const asked = resolveAgentTool(text, { requireExplicitIntent: true });
  const isForSound = asked?.tool === soundPlayTool && !TAKES_LEAVE.test(text);
  const request = requestToSound(text) ?? (isForSound ? asked.args.text : null);
  return request ? playInTheDark(request) : null;
}

interface Props extends Pick<PaneProps, "onTalk"> {
  /** Help must stay on the screen, though the plan ends. */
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
      // Where it fails, the programme repeats it by itself.
      void applyCbtiAction({ action: "exit", reason: "crisis" }).catch(() => undefined);
    }}
    carriesOut={carryOut}
    onTalk={onTalk}
  />
);
