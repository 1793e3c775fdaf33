import { wait } from "@/core/async";
import { asRecord, asText } from "@/core/read";
import { postAiCompanionStyleRoute } from "@/features/mind/ai/aiClient";
import type { AiStyleRouteRequest } from "@/features/mind/ai/types";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import type { CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";
import { asOwnWish, doubtAbout, tellsOfOthersPast } from "@/features/talk/safety/classifySafety";
import type { Reading } from "@/features/talk/safety/types";
import { parseCompanionRouteJson } from "./aiRoute";
import { currentDanger, raiseAlarm } from "./alarmCard";
import { wasExplained } from "./assessDanger";

const LONGEST_MESSAGE = 1800;
/** Longer nobody waits for the model's verdict, though it may still come. */
export const VERDICT_MS = 4000;

/** A model says that there is danger, not which: the user is asked. A card that stands already knows more, and may lie elsewhere. */
export const askIfInDanger = (routeSource: string, said = ""): void =>
  raiseAlarm(currentDanger() ?? doubtAbout(said), routeSource, said);

export interface StyleRoute {
  /** None when the model gave no answer. */
  verdict: CompanionRouteDecision | null;
  hasFailed: boolean;
  isInDanger: boolean;
}

/**
 * What the server's model makes of the user's words. It may think as long as a reply takes: whoever can't wait goes on
 * without it, and the safety card comes when danger is heard, however late: unless the user was asked about the same words
 * (`said`, as he wrote them) and has denied it.
 */
export async function askStyleRoute(request: AiStyleRouteRequest, said = request.message): Promise<StyleRoute> {
  const scope = captureMemoryScope();
  const message = request.message.trim().slice(0, LONGEST_MESSAGE);
  const reply = asRecord(await postAiCompanionStyleRoute({ ...request, message }));
  const hasFailed = !reply || reply.isFallback === true;
  const verdict = parseCompanionRouteJson(asText(reply?.text) ?? "");
  if (hasFailed || !verdict?.redFlag || !isMemoryScopeCurrent(scope)) return { verdict, hasFailed, isInDanger: false };
  if (wasExplained(said) || tellsOfOthersPast(said)) {
    return { verdict: { ...verdict, risk: "personal_health", redFlag: false }, hasFailed, isInDanger: false };
  }
  askIfInDanger(verdict.source, said);
  return { verdict, hasFailed, isInDanger: true };
}

/** As the model would hear it in a conversation. */
const IN_OWN_WORDS: Record<Reading, (text: string) => string> = {
  words: (text) => text,
  dream: (text) => `我做了个梦：${text}`,
  wish: asOwnWish,
};

/**
 * The second ear, for words in which `hearDanger` found nothing and which go to an AI or a server anyway: it is asked while
 * they are worked on. True: the safety card stands, and what came of the work is dropped. Never rejects, and answers within
 * seconds; when it hears danger only after that, the card still comes, and `onLate` takes back what it can. What stays on
 * the phone isn't sent to it.
 */
export async function hearWithSecondEar(
  text: string,
  reading: Reading = "words",
  onLate?: () => void,
): Promise<boolean> {
  if (!text.trim()) return false;
  let isLate = false;
  const heard = askStyleRoute({ message: IN_OWN_WORDS[reading](text) }, text).then(({ isInDanger }) => {
    if (isInDanger && isLate) onLate?.();
    return isInDanger;
  });
  const given = wait(VERDICT_MS).then(() => {
    isLate = true;
    return false;
  });
  return Promise.race([heard, given]);
}
