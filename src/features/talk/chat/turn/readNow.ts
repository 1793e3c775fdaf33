import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import { isConsultSessionExpired } from "@/features/talk/consult/session";
import { getConsultSessionSync, getPausedConsultSessionSync } from "@/features/talk/consult/sessionStore";
import { currentChatMessages } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { isSoundThere } from "./saidToSound";
import { readWants } from "./wants";
import type { Wants } from "./wantsTypes";

function openCase(): ConsultSession | null {
  const known = getConsultSessionSync();
  return known?.status === "active" && !isConsultSessionExpired(known) ? known : null;
}
export const isCaseOpen = (): boolean => openCase() !== null;

/** What a message wants that is said now, or after those of the `history`. */
export function readNow(text: string, history: readonly ChatMessage[] = currentChatMessages()): Wants {
  const active = openCase();
  return readWants(text, { active, hasCase: active !== null || getPausedConsultSessionSync() !== null, history });
}

/** Whether a message is for what plays now, and for nothing else. It is done at once, though Velmo may still think. */
export const isForPlaying = ({ sound, other }: Wants): boolean => sound !== null && other === null && isSoundThere();
