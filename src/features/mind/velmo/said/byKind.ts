import { isCareful } from "@/core/quiet";
import { type AnswerName, answerOf } from "./answers/menu";
import type { Moment } from "./moment";
import { goesAfter, pickFresh } from "./pickAnswer";
import type { SaidKind } from "./saidKinds";

type Safe = Partial<Record<SaidKind, readonly AnswerName[]>>;

/** What suits whoever says a thing of that kind: hardly one of twenty found these beside the point. */
const ALWAYS: Safe = {
  goeson: ["halfSaid", "goOn"],
  stops: ["notThat"],
  knowledge: ["dontKnowFact"],
  thanks: ["thanked"],
};
/** The same, where there is no better one. */
const MOSTLY: Safe = { bye: ["goodNight"], hello: ["greeted"] };
/** So surely it must be of that kind. */
const SURELY = 0.35;

/** An answer that needs to know no more than what kind of thing he says; null for most kinds. `isLast`: nothing else is welcome. */
export function answerByKind({ heard }: Moment, said: readonly string[], isLast = false): string | null {
  const names = (isLast ? { ...ALWAYS, ...MOSTLY } : ALWAYS)[heard.kind];
  if (!names || heard.sureness < SURELY || isCareful()) return null;
  const texts = names.flatMap((name): readonly string[] => answerOf(name).says);
  const fresh = texts.filter((text) => !said.includes(text) && goesAfter(said.at(-1) ?? "", text));
  return fresh.length ? pickFresh(fresh, said) : null;
}
