import { useEffect, useState, useSyncExternalStore } from "react";
import { isSureOfNoPlan } from "@/features/mind/cbti/knownPlan";
import { subscribeCbti } from "@/features/mind/cbti/store/planStore";
import { getPlanMode } from "@/features/mind/cbti/usePlanMode";
import { isSuggested } from "@/features/mind/velmo/content/offlineReplies";
import { velmoMessage } from "@/features/talk/chat/model/chatMessage";
import { appendChatMessages, useChatMessages } from "@/features/talk/chat/model/chatStore";
import { wasAlarmedLately } from "@/features/talk/chat/routing/howThingsStand";
import { useConsultSession } from "@/features/talk/consult/sessionStore";
import { CBTI_ENTRY_CHIP, CBTI_ENTRY_INTRO, mentionsChronicInsomnia } from "@/features/user/planMode/entryChip";

const mayJoin = (): boolean => {
  const { level, killSwitch } = getPlanMode();
  return level === "off" && !killSwitch && isSureOfNoPlan();
};

/** Whether the programme is offered, since the user told of sleepless months. Velmo introduces it once. */
export function useProgrammeOffer(isTyping: boolean): boolean {
  const messages = useChatMessages();
  const isOpen = useSyncExternalStore(subscribeCbti, mayJoin, mayJoin);
  const { isActive: isConsulting } = useConsultSession();
  const [isHeard, setHeard] = useState(false);
  const said = messages.findLast(({ role }) => role === "user");
  // "Why can I never sleep?" is a question that she suggests herself.
  const isTold = said !== undefined && !isSuggested(said.text) && mentionsChronicInsomnia(said.text);
  // Nothing is offered to somebody who has just spoken of danger.
  if (isHeard ? said?.memoryControl : isTold && !said.memoryControl) setHeard(!isHeard);

  const isKnown = messages.some(({ text }) => text === CBTI_ENTRY_INTRO);
  // Velmo answers first, and ends what it has begun.
  const isFree = !isTyping && !isConsulting && messages.at(-1)?.role !== "user";
  const isDue = isOpen && isHeard && isFree && !isKnown;
  useEffect(() => {
    if (!isDue || wasAlarmedLately()) return;
    void appendChatMessages(velmoMessage({ text: CBTI_ENTRY_INTRO }));
  }, [isDue]);
  return isOpen && isHeard;
}

export const withProgramme = (chips: readonly string[]): string[] => [
  CBTI_ENTRY_CHIP,
  ...chips.filter((chip) => chip !== CBTI_ENTRY_CHIP),
];
