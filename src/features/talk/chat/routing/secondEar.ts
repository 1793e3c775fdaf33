import { asRecord, asText } from "@/core/read";
import { postAiCompanionStyleRoute } from "@/features/mind/ai/aiClient";
import type { AiStyleRouteRequest } from "@/features/mind/ai/types";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import type { CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";
import { asOwnWish } from "@/features/talk/safety/classifySafety";
import type { CompanionSafetyAssessment, Reading } from "@/features/talk/safety/types";
import { currentDanger, raiseAlarm } from "./dangerEar";
import { parseCompanionRouteJson } from "./intentClassifier";

const LONGEST_MESSAGE = 1800;

/** What the server's model makes of the user's words; none when it gave no answer. */
export async function askStyleRoute(
  request: AiStyleRouteRequest,
): Promise<{ verdict: CompanionRouteDecision | null; hasFailed: boolean }> {
  const message = request.message.trim().slice(0, LONGEST_MESSAGE);
  const reply = asRecord(await postAiCompanionStyleRoute({ ...request, message }));
  const hasFailed = !reply || reply.isFallback === true;
  return { verdict: parseCompanionRouteJson(asText(reply?.text) ?? ""), hasFailed };
}

const DOUBT: CompanionSafetyAssessment = { kind: "physical", urgency: "possible", reason: "acute_symptom" };

/** A model says that there is danger, not which: the user is asked. A card that stands already knows more, and may lie elsewhere. */
export const askIfInDanger = (routeSource: string): void => raiseAlarm(currentDanger() ?? DOUBT, routeSource);

/** As the model would hear it in a conversation. */
const IN_OWN_WORDS: Record<Reading, (text: string) => string> = {
  words: (text) => text,
  dream: (text) => `我做了个梦：${text}`,
  wish: asOwnWish,
};

/**
 * The second ear, for words in which `hearDanger` found nothing and which go to an AI or a server anyway: it is asked while
 * they are worked on. True: the safety card stands, and what came of the work is dropped. Never rejects, and never takes
 * longer than its request may. What stays on the phone isn't sent to it.
 */
export async function hearWithSecondEar(text: string, reading: Reading = "words"): Promise<boolean> {
  if (!text.trim()) return false;
  const scope = captureMemoryScope();
  const { verdict, hasFailed } = await askStyleRoute({ message: IN_OWN_WORDS[reading](text) });
  if (hasFailed || !verdict?.redFlag || !isMemoryScopeCurrent(scope)) return false;
  askIfInDanger(verdict.source);
  return true;
}
