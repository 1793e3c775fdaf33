import type { Call } from "../http";
import { askModel, type Question } from "./model";

export interface Order<T> {
  question: Question;
  /** How long the app waits for it. */
  patienceMs: number;
  /** What the model wrote, or nothing when it isn't what was asked for. */
  read(text: string): T | undefined;
}

/** The rest of the app's patience is for the way back. */
const SHARE = 0.9;

/**
 * What the real model makes of an order, where there is one. Nothing comes of a model that fails, is too slow or writes in
 * another form, and the console says why: the server then has words of its own. A phone that hangs up ends the work.
 */
export async function handOn<T>({ model, path, response }: Call, order: Order<T>): Promise<T | undefined> {
  if (!model || response.closed) return undefined;
  const phone = new AbortController();
  const hangUp = () => phone.abort();
  response.once("close", hangUp);
  const limit = Math.min(Math.round(order.patienceMs * SHARE), model.longestMs ?? Number.POSITIVE_INFINITY);
  try {
    const text = await askModel(model, order.question, AbortSignal.any([phone.signal, AbortSignal.timeout(limit)]));
    const answer = order.read(text);
    if (answer === undefined) throw new Error(`it wrote something else than was asked for: ${text.slice(0, 80)}`);
    return answer;
  } catch (failure) {
    if (!phone.signal.aborted) console.warn(`[ai] no words of the model for ${path}:`, String(failure));
    return undefined;
  } finally {
    response.off("close", hangUp);
  }
}
