import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import { isConsultSessionExpired } from "@/features/talk/consult/session";
import { getConsultSessionSync, getPausedConsultSessionSync } from "@/features/talk/consult/sessionStore";
import { currentChatMessages } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { howThingsStand } from "../routing/howThingsStand";
import { isAskedForWords } from "./askedForWords";
import type { ChatSession } from "./chatSession";
import { inFullWords, takenFromLast } from "./goingOn";
import { beginsQuote } from "./onlyTells";
import { isSoundThere } from "./saidToSound";
import { toldLately } from "./toldLately";
import { readWants } from "./wants";
import type { Wants } from "./wantsTypes";

function openCase(): ConsultSession | null {
  const known = getConsultSessionSync();
  return known?.status === "active" && !isConsultSessionExpired(known) ? known : null;
}

/**
 * Where somebody may need help, by what he says or by an alarm that he hasn't denied, nothing starts, and only a sound that plays does
 * what it is told; where a doctor should know, what he asks for outright does. A note starts nothing. A driver half asleep gets no
 * story, and "就这么睡了" no rain.
 */
function whatMayStart(wants: Wants, said: string): Wants {
  const { is, needs } = howThingsStand(said);
  const isNote = wants.other?.to === "memory" && wants.other.isPlain;
  if (is === "calm" || wants.other?.to === "case" || isNote) return wants;
  // "Two pills, and still awake. Help me to sleep": where something may be wrong, what was only guessed at waits.
  if (is === "uneasy") return wants.other?.isPlain === false ? { ...wants, other: null } : wants;
  const isHelp = is !== "worried" || needs === "help";
  const sound = isSoundThere() || (!isHelp && wants.sound?.isInPassing === false) ? wants.sound : null;
  return { ...wants, sound, other: !isHelp && wants.other?.isPlain ? wants.other : null };
}

interface Before {
  /** What was said before the message; all that stands there, for one that is said now. */
  history?: readonly ChatMessage[];
  lastAnswer?: ChatSession["lastAnswer"];
}

/**
 * What a message wants: the one place where this is read. First it is put in full words (`goingOn.ts`): a yes is what Velmo has
 * just offered, "那前天呢" another night, "记下来" what was told before. Then `wants.ts` tells what is said to the sound, and what
 * else is wanted. Who answers it is decided by `deliverReply.ts`.
 */
export function readMessage(text: string, { history = currentChatMessages(), lastAnswer = null }: Before = {}): Wants {
  if (isAskedForWords(text)) return { request: text, sound: null, other: null };
  const active = openCase();
  const hasCase = active !== null || getPausedConsultSessionSync() !== null;
  const told = toldLately(history);
  if (beginsQuote(told.at(-1))) return { request: text, sound: null, other: null };
  const read = (words: string): Wants => {
    const full = inFullWords(words, history, lastAnswer, active !== null);
    return whatMayStart(readWants(full, { active, hasCase, history, told: full === text ? told : [] }), text);
  };
  const taken = takenFromLast(text, history);
  const wants = taken && read(taken.words);
  // Words that Velmo only quoted do nothing: a yes to them is talk.
  if (!wants || !(wants.sound || wants.other)) return read(text);
  // "The rain has stopped. To hear it again, say …": "all right" doesn't want it back.
  return taken.isVague && wants.sound && isSoundThere() ? read(text) : wants;
}

/** Whether a message is for what plays now, and for nothing else. It is done at once, though Velmo may still think. */
export const isForPlaying = ({ sound, other }: Wants): boolean => sound !== null && other === null && isSoundThere();
