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
    "拿不准的先别做，打过去问一声。",
    "这个我怕说错，电话那头会一步步教。",
    "先别，听救人的人怎么说。",
    "先别急，这个得问他们。",
  ],
  putsOff: ["没事最好，可这事赌不起。", "白打一次也不丢人。", "先别，等着等着就重了。", "先听他们怎么说，再歇。"],
  tells: ["先停一下，顾好眼前这件。", "等一等，先别往下做。", "先别急着动，听我一句。", "停一停，我放心不下。"],
};
const AFTER_CALL = {
  asks: ["这个问电话那头，再打一遍也行。", "拿不准的先别动，等来的人定。", "等他们到了问，他们最清楚。"],
  putsOff: ["先别睡，等他们看过。", "都叫了，就让他们看一眼再说。"],
  tells: ["我陪你等。", "嗯，我在。哪儿变了，就再打一遍。", "我在，先别走开。", "慢慢喘口气，我听着。"],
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
