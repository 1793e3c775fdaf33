import { calmAll } from "@/core/quiet";
import { reasonOf } from "@/features/talk/safety/dangers";
import {
  type Denial,
  isBareNo,
  isInHospital,
  isMereLikeness,
  isPlainDenial,
  saysItIsOver,
  saysItPassed,
  speaksOfOther,
} from "@/features/talk/safety/denial";
import { giveBackToTalk } from "../model/chatStore";
import { dangerSince, UNNAMED } from "../text/findDanger";
import { spokenOf } from "../text/given";
import { dropCard } from "./alarmCard";
import { type Alarm, CARE_MS, isRecent, lastAlarm, mayEnd, type Reason } from "./dangerEarMemory";
import { alarmToAnswer, wasAskedLately } from "./howThingsStand";
import { insists } from "./insists";
import { noteCalmed, notePassed, noteTakenBack } from "./pastDangers";
import { readAnswer } from "./readAnswer";
import { goOnWithSound } from "./soundInDanger";
import type { Passed } from "./stillMeant";
import { tapsNone } from "./tapsNone";
import { forgetWorry, hasPassed, isStillThere, noteRelief } from "./worry";

/** The danger that these words say is over. Whoever wanted to die is never believed that it has merely passed. */
function passedWith(said: string): Passed | null {
  const { since, reason = "self_harm", words } = alarmToAnswer();
  const isMeant = saysItPassed(said) && reason !== "self_harm";
  const danger = [dangerSince(since), spokenOf().at(-1)].find((name) => name && reasonOf(name) === reason);
  const known = { at: Date.now(), since, reason, words, danger: danger ?? UNNAMED[reason] };
  return isMeant ? { ...known, isCaredFor: isInHospital(said) } : null;
}

/** "No" answers every question that was asked before it; who may want to die must say so himself. */
const isOverToo = (asked: Reason | undefined, said: string): boolean => isPlainDenial(said) || asked !== "self_harm";

/**
 * The alarm is over as if it had never been, and what it held back belongs to the talk again. Who says that it was a film, or
 * has passed, may mean the same words the next time.
 */
function settle(denial: Denial, said: string, isInsisted: boolean): void {
  const at = Date.now();
  const { held = [] } = lastAlarm.get();
  const isMere =
    denial !== "back" && (tapsNone(said) || isPlainDenial(said) || speaksOfOther(said) || isMereLikeness(held));
  const now = isMere ? held.map((words) => ({ at, words })) : [];
  if (denial === "back") noteTakenBack({ said, held, hasPassed: saysItPassed(said) && !isInsisted, isInsisted });
  // "The police took him away" ends the alarm before it as well.
  const hasEnded = (earlier: Alarm): boolean =>
    earlier.only === "asked" ? isOverToo(earlier.reason, said) : saysItPassed(said) && mayEnd(earlier);
  void lastAlarm.change(({ before, explained = [], ...last }) => ({
    ...(before && !hasEnded(before) ? before : { at: 0 }),
    explained: [...explained.filter(isRecent), ...now],
    isThreatened: last.isThreatened,
    takenBack: denial === "back" ? { at: last.at, reason: last.reason, only: last.only } : last.takenBack,
  }));
  void giveBackToTalk(held, at - CARE_MS);
}

/** The user talks on, and the card goes. Where he denies what it was about, the alarm is over, too. */
export function dismissDanger(said = ""): Denial | null {
  noteTakenBack(null);
  const isInsisted = insists(said);
  const answer = readAnswer(said) ?? (isInsisted ? "back" : null);
  // "Nothing's wrong, only my tongue hurts": who merely plays down what he has told ends nothing.
  const { reason, held: words = [] } = lastAlarm.get();
  const isBelieved =
    answer === "back" ||
    tapsNone(said) ||
    isBareNo(said) ||
    speaksOfOther(said) ||
    saysItIsOver(said) ||
    !isStillThere(said);
  const denial = isBelieved ? answer : null;
  noteCalmed(denial && denial !== "back" ? { said, denial, reason, words } : null);
  // A question passes by itself, once he has talked of other things for a while.
  const hasFaded = !denial && wasAskedLately() && hasPassed(reason);
  if (denial && isBelieved) {
    // "都说了是室友 没事了": there was nothing to be relieved of.
    const wasThere = saysItPassed(said) && !isInsisted;
    notePassed(wasThere ? passedWith(said) : null);
    (wasThere ? noteRelief : forgetWorry)();
  }
  if (!denial && !hasFaded) {
    dropCard();
    return null;
  }
  dropCard(() => settle(denial ?? "also", said, isInsisted));
  calmAll();
  // Where there was danger, a doctor may stand in the room.
  if (denial && !saysItPassed(said)) goOnWithSound();
  return denial;
}
