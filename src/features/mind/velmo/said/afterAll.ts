import { EVASIVE, inHisWords } from "./answers/herView";
import type { AnswerName } from "./answers/menu";
import { answerOf } from "./answers/menu";
import { isSaidToHer, type Listened, listen } from "./listen";
import { type Answer, pickAnswer } from "./pickAnswer";

/** Owning up to a wrong word of hers, or to none: by itself it leaves him where he was. */
const OWNS_UP: ReadonlySet<AnswerName> = new Set([
  ...([
    "missedQuestion",
    "gotItNow",
    "wrongAnswer",
    "anotherSound",
    "caughtMe",
    "laughedTooSoon",
    "tookItLightly",
  ] as const),
  ...(["stumped", "askedTooMuch", "falseAlarm", "youWin", "picksAnew", "meantThat"] as const),
]);
/** So much at least it must be worth, else owning up does better; to who asks again, hardly anything is worse than that. */
const LEAST = { else: 0.3, askedAgain: 0.01 };
/** So far back his question may lie. */
const LOOKS_BACK = 3;

const KEEPS_BACK: ReadonlySet<AnswerName> = new Set(EVASIVE);
const says = (name: AnswerName): boolean =>
  !OWNS_UP.has(name) && !KEEPS_BACK.has(name) && answerOf(name).mood !== "quiet";

/** The same, without all that would leave him where he was. */
function toThePoint(heard: Listened): Listened {
  const shares = new Map([...heard.shares].map(([name, share]) => [name, says(name) ? share : 0]));
  return { ...heard, shares };
}

/** "不晚。", "我说的是我妈", "哪有晚不晚的。": the same in other words is what he has just waved off. */
const wasGiven = ({ name }: Answer, message: string, said: readonly string[]): boolean => {
  const texts = inHisWords(name, answerOf(name).says, message);
  return said.slice(-LOOKS_BACK).some((text) => texts.includes(text));
};

/**
 * "好什么呀，我脖子都要断了", "我问你呢": who tells her that she heard him wrongly, or passed over his question, wants to hear what she
 * should have said, not that she is sorry.
 */
export function answerAfterAll(told: readonly string[], said: readonly string[]): string | null {
  const heard = listen(told, said.at(-1));
  const first = heard && pickAnswer(heard, told.at(-1) ?? "", said);
  if (!first || !OWNS_UP.has(first.name)) return null;
  const least = LEAST[first.name === "missedQuestion" ? "askedAgain" : "else"];
  for (let back = 0; back < LOOKS_BACK; back += 1) {
    const then = told.slice(0, told.length - back);
    const again = listen(then);
    if (!again || (back > 0 && !isSaidToHer(again.moment))) continue;
    const answer = pickAnswer(toThePoint(again), then.at(-1) ?? "", said, least);
    if (answer && !wasGiven(answer, then.at(-1) ?? "", said)) return answer.text;
  }
  return null;
}
