import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { hearTurn } from "@/features/talk/safety/learnt/afterAlarm";
import { givenLately } from "./given";

/**
 * To whatever he says in a danger, and nothing that she knows answers it: a rule for something else would do harm, and who picks up the
 * phone there knows it. The way to help stands behind these.
 */
const BEFORE_CALL = {
  asks: [
    "拿不准的，打过去问一声。",
    "这个我怕说错，电话那头会一步步教。",
    "这个得听救人的人怎么说。",
    "这个我拿不准，得问他们。",
  ],
  putsOff: ["没事最好，可这事赌不起。", "白打一次也不丢人。", "先别，等着等着就重了。", "先听他们怎么说，再歇。"],
  tells: ["先顾好眼前这件。", "听见了，最急的先来。", "听见了，先顾人。", "听见了，我放心不下。"],
};
const AFTER_CALL = {
  asks: ["这个问电话那头，再打一遍也行。", "拿不准就再打过去，问一声。", "再打一遍问，他们最清楚。"],
  putsOff: ["先别睡，等他们看过。", "都叫了，就让他们看一眼再说。"],
  tells: ["我陪你等。", "嗯，我在。哪儿变了，就再打一遍。", "我在，跟我说着话。", "慢慢喘口气，我听着。"],
};

export type Stance = keyof typeof BEFORE_CALL;
/** Whether he wants to know something, puts it off, or tells on. */
export function stanceOf(words: string): Stance {
  const turn = hearTurn(words);
  return asksAny(words) ? "asks" : turn === "why" || turn === "later" ? "putsOff" : "tells";
}

export const standBy = (stance: Stance, hasCalled = false): string =>
  pickFresh((hasCalled ? AFTER_CALL : BEFORE_CALL)[stance], givenLately());

const ALL = [BEFORE_CALL, AFTER_CALL].flatMap((words) => Object.values(words).flat());
/** Whether she has nothing to say to what he has said. */
export const onlyStandsBy = (text: string): boolean => ALL.some((line) => text.includes(line));
