import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { type DangerName, type Reason, reasonOf } from "@/features/talk/safety/dangers";
import type { WhichDanger } from "@/features/talk/safety/learnt/whichDanger";
import { isBeyondDenial, noteStillSpokenOf } from "../routing/worry";
import { type Asked, findAsked, findAskedIn } from "./dangers/findAsked";
import { UNNAMED } from "./findDanger";
import { givenLately, isNew, noteGiven, spokenOf } from "./given";
import { isHarmless, letsBack, soundsLikeYes, suitsPlace } from "./harmless";
import { nameHelp, withNumbers } from "./wayToHelp";

/** So much less may an answer fit than the best, where he has heard that one. */
const NEARLY = 3;
/** The best that is new to him; one that he has heard only where he asks for it again, and nothing twice in a row but to the same question. */
function pickAsked(answers: readonly Asked[], words: string): Asked | undefined {
  const [best] = answers;
  const fresh = answers.find(({ says, fit }) => fit >= best!.fit - NEARLY && says.some(isNew));
  const isJustSaid = best?.says.includes(givenLately().at(-1) ?? "") === true;
  return fresh ?? (asksAny(words) && (best?.isWanted || !isJustSaid) ? best : undefined);
}

/** What he says now and said before, and what the card speaks of. */
export interface InDanger {
  /** All that he has told, these words last. */
  told: readonly string[];
  reason: Reason;
  /** When its alarm was raised. */
  since: number;
  /** It is no mere question any more. */
  isThere: boolean;
  /** He has said which danger it isn't, and nothing tells which it is. */
  isUnclear: boolean;
  hasCalled: boolean;
  isAlarmedAnew: boolean;
}

/** An answer to his very words, and the danger that they turned out to be of. */
export interface Answered {
  danger: DangerName;
  text: string;
}

/** "…, call at once", of no use to whoever has called; "ring them again" is. */
const CALL_NOW = /(?:^|[，。])(?:现在就|现在|马上|赶紧|先)?\{(?:call|police|fire)\}(?=[，。])/g;
const withoutCall = (line: string): string => line.replace(CALL_NOW, "").replace(/^[，。]/, "");

const isUnnamed = (danger: DangerName): boolean => danger === UNNAMED.acute_symptom || danger === UNNAMED.violence;

function say({ danger, says }: Asked, hasCalled: boolean, reason?: Reason): Answered {
  const line = pickFresh(says, givenLately());
  const help = hasCalled ? "" : nameHelp(line, danger, isUnnamed(danger) ? reason : undefined);
  noteGiven(danger, line);
  return { danger, text: withNumbers(hasCalled ? withoutCall(line) || line : line + help) };
}

const withoutHarm = (answers: readonly Asked[], told: readonly string[]): Asked[] =>
  answers.flatMap((answer) => {
    const words = told.at(-1) ?? "";
    const says = answer.says.filter(
      (line) =>
        isHarmless(line, told, isBeyondDenial(words)) &&
        suitsPlace(line, told, answer.danger) &&
        !letsBack(line, words, answer.danger) &&
        (answer.isWanted || !soundsLikeYes(line, words)),
    );
    return says.length ? [{ ...answer, says }] : [];
  });

/** What answers his last words in a danger that she has spoken of before; null where nothing does. */
export function answerAsked(danger: DangerName, { told, reason, isThere, hasCalled }: InDanger): Answered | null {
  const [earlier = "", words = ""] = ["", ...told].slice(-2);
  const others = spokenOf().filter((name) => name !== danger && reasonOf(name) === reasonOf(danger));
  const answers = withoutHarm(findAsked(danger, reason, words, earlier, givenLately().at(-1) ?? "", others), told);
  // Where nothing is sure, or nobody knows which danger it is, a word may only sound like it.
  const isPlain = isThere && !isUnnamed(danger);
  const asked = pickAsked(isPlain ? answers : answers.filter(({ isSure, isWanted }) => isSure || isWanted), words);
  if (asked) noteStillSpokenOf();
  return asked ? say(asked, hasCalled, reason) : null;
}

/** To who tells that it is over, and something more: "the police are here, and he says that I'm mad". */
export function answerNews(danger: DangerName, said: string, reason: Reason): string | null {
  const answers = withoutHarm(findAsked(danger, reason, said, "", "", []), [said]);
  const asked = pickAsked(
    answers.filter(({ isSure, isWanted }) => isSure || isWanted),
    said,
  );
  return asked ? say(asked, true, reason).text : null;
}

/** How many pills, and whether he wants to die, is asked before anything is said of it. */
const ASKED_FIRST: readonly Reason[] = ["overdose", "self_harm"];
/** The same for lines that have just raised its card. */
export function answerAtOnce(told: readonly string[], { name, reason }: Omit<WhichDanger, "isPlain">): string | null {
  const answers = withoutHarm(findAskedIn(told, false, name ?? UNNAMED[reason]), told);
  const fitting = answers.filter(({ isWanted }) => isWanted || !ASKED_FIRST.includes(reason));
  const asked = pickAsked(fitting, told.at(-1) ?? "");
  return asked ? say(asked, false, reason).text : null;
}
