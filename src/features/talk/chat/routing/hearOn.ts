import { DAY_MS } from "@/core/time";
import type { EarForTalk } from "@/features/talk/safety/atStake";
import { chatMessageTimestamp } from "../model/chatMessage";
import { currentChatMessages, updateChatMessage } from "../model/chatStore";
import { hearDanger } from "./dangerEar";
import { lastAlarm } from "./dangerEarMemory";
import { recallSaid, TOGETHER_MS } from "./worry";

/**
 * The app may have ended in the middle of what he told, or before his last words were heard: nobody else hears those where there is no
 * network.
 */
export function hearOn(earForTalk: EarForTalk): void {
  const { at: alarmedAt, takenBack: denied, explained = [] } = lastAlarm.get();
  const deniedAt = Math.max(denied?.at ?? 0, ...explained.map(({ at }) => at));
  const list = currentChatMessages().filter(({ voicePending }) => !voicePending);
  const last = list.at(-1);
  const said = list.flatMap((message) => {
    const at = chatMessageTimestamp(message) ?? 0;
    return message.role === "user" && at > deniedAt ? { id: message.id, text: message.text, at } : [];
  });
  const isUnheard = last?.role === "user" && !last.memoryControl;
  const unheard = isUnheard ? said.pop() : undefined;
  const lately = said.filter(({ at }) => Date.now() - at < TOGETHER_MS);
  recallSaid(lately.map(({ text, at }) => ({ text, at, hadCard: at <= alarmedAt })));
  if (unheard?.id && Date.now() - unheard.at < DAY_MS && hearDanger(unheard.text, "words", earForTalk))
    void updateChatMessage(unheard.id, { memoryControl: true });
}
