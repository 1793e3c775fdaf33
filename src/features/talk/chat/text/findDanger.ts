import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import { namedLast, whichDanger } from "@/features/talk/safety/atStake";
import { readForLearning } from "@/features/talk/safety/classifySafety";
import { AT_THE_WHEEL, type DangerName, IN_THE_AIR, type Reason, reasonOf } from "@/features/talk/safety/dangers";
import { dangersNamed, readCorrection, withoutRefuted } from "@/features/talk/safety/denialOfKind";
import { causeOf } from "./given";

/** What suits all dangers of a card, where none of them is likely enough. */
export const UNNAMED: Readonly<Record<Reason, DangerName>> = {
  ...{ acute_symptom: "body", overdose: "pills", self_harm: "die", violence: "other" },
};

/** Which danger it was when it was heard last, since this alarm: who feels sick beside the coals speaks of the coals no more. */
const knownSince = createScopedValue<{ since: number; name: DangerName } | null>(null);
export const noteDanger = (name: DangerName | undefined, since: number): void =>
  knownSince.set(name ? { since, name } : null);
/** The danger that stands since then, where she knows which it is. */
export const dangerSince = (since: number): DangerName | undefined =>
  knownSince.get()?.since === since ? knownSince.get()?.name : undefined;

/** What was said outright of these isn't forgotten, whatever he tells later. */
const STAYS: readonly Reason[] = ["self_harm", "violence"];
const isSaidOutright = (reason: Reason, said: readonly string[]): boolean =>
  STAYS.includes(reason) && said.some((text) => readForLearning(text).danger?.reason === reason);

/** "Can she have a painkiller?", of a hip that hurts, tells of no pills that were taken. */
function onlyAsksOfPills(reason: Reason, said: readonly string[]): boolean {
  const told = said.filter((text) => !asksAny(text) || readForLearning(text).danger?.reason === "overdose");
  return reason === "acute_symptom" && whichDanger(told).reason !== "overdose";
}

/** These stand though he says that it isn't so. */
const MAY_STAND: readonly DangerName[] = ["fire", "atTheDoor", "followed"];

const LATELY = 2;
const OF_ANYONE = /[他她它谁]|有人|男的|女的|[敲砸踹撬踢拍按][^，,。]{0,2}[门锁铃]/;
/** "I've dragged him out, can I take the lift back for the keys?", beside the gas, tells of nobody at the door. */
const AT_DOOR = /(?:(?<!去)[敲砸踹撬踢拍按拧捅]|(?<!不)开)[^，,。]{0,2}[门锁铃]|门[外口]|猫眼|闯/;
const IS_HOME = /(?<![没快])到家了|(?:我|人|就)在(?:家|屋)里?|进屋了|进家门了|门(?:反|已经)?锁[了好上]/;
/** Beside the coals, whoever breaks the door open comes to help. */
const BREAKS_IN_TO_HELP = /砸(?:开了|[吗嘛不])|从里[头面]?锁|撞开了|踹开了/;
/** "My husband is asleep, he has to work tomorrow", beside the gas, tells of no blows. */
const OF_BLOWS =
  /打(?:[我她他你人]|了(?=[^\s，,。1电急]))|砸(?!窗|玻璃)|[骂踹吼掐揍刀闹躲]|吵(?![他她醒到着])|摔东西|推我|动手|威胁|发[火疯]|喝[多醉高]|怕[他她]/;

/** What is known of a danger. `isCorrected`: she had taken it for another one. */
export interface FoundDanger {
  danger: DangerName;
  isCorrected: boolean;
  /** He has said which it isn't, and nothing tells yet which it is. */
  isUnclear: boolean;
}

const heardAs = (danger: DangerName): FoundDanger => ({ danger, isCorrected: false, isUnclear: false });

/** Who is near to hitting somebody is in no danger from others. */
const kindOf = (name: DangerName) =>
  name === "wouldHurt" ? name : AT_THE_WHEEL.includes(name) ? "wheel" : reasonOf(name);
/** "Shall I drive him there myself?", of a father's stroke, is no drunk at the wheel. */
const IS_UNFIT = /眼皮|打瞌睡|犯困|好困|酒驾|我[也刚]?喝/;

/** He is drunk and throws things: no mere scolding. */
const IS_VIOLENT = /砸(?!窗|玻璃)|踹|掐|揍|刀|动手|打我|威胁|喝[多醉高]|发酒?疯/;

/** "Mum is at work, she'll scold me", of a brother who has hit his head, names nobody who beats him. */
function isNamedIn(words: string, name: DangerName): boolean {
  if (name === "wouldHurt") return whichDanger([words]).name === name;
  if (AT_THE_WHEEL.includes(name)) return IS_UNFIT.test(words);
  const reason = reasonOf(name);
  return (
    dangersNamed(withoutRefuted(words)).some((other) => reasonOf(other) === reason) ||
    readForLearning(words).danger?.reason === reason ||
    (reason === "violence" && IS_VIOLENT.test(words))
  );
}

/**
 * Which danger it is, by all that he has told: the first words may have sounded like another. `since`: when its alarm was raised. Where one
 * is known, it turns into another kind only by words that name that.
 */
export function findDanger(reason: Reason, told: readonly string[], since?: number): FoundDanger {
  const before = since === undefined ? undefined : dangerSince(since);
  const guessed = guessDanger(reason, told, since);
  const found = { ...guessed, danger: causeOf(guessed.danger, told) };
  const isKept =
    before !== undefined &&
    before !== "other" &&
    !found.isCorrected &&
    !found.isUnclear &&
    kindOf(found.danger) !== kindOf(before) &&
    !told.slice(-LATELY).some((words) => isNamedIn(words, found.danger));
  // Why he has taken them comes after what they do.
  const isPoisoned = before === "pills" && found.danger === "die";
  if (!isKept && !isPoisoned) return found;
  if (since !== undefined) noteDanger(before, since);
  return heardAs(before);
}

function guessDanger(reason: Reason, told: readonly string[], since?: number): FoundDanger {
  const said = told.map(withoutRefuted);
  const corrections = told.map(readCorrection);
  const { is = [], isNot = [] } = corrections.at(-1) ?? {};
  const refuted = corrections.flatMap((one) => one.isNot);
  const before = since === undefined ? undefined : dangerSince(since);
  const now = whichDanger(told.slice(-1));
  const lately = whichDanger(told.slice(-LATELY));
  const heard = whichDanger(told);
  // What his last words name counts more than what was heard before.
  const others = [now.name, lately.name, heard.name].flatMap((name) =>
    name && reasonOf(name) !== "self_harm" && !refuted.includes(name) ? [name] : [],
  );
  const note = (name?: DangerName) => since !== undefined && noteDanger(name, since);

  if (reason !== "self_harm" && (is.length || (before && isNot.includes(before)))) {
    // "Nothing burns, I'm only charging it": it is the same one all the same. Who is gone from the door may come back.
    const isSame = before !== undefined && !others.length && MAY_STAND.includes(before);
    // Who fell, and not on his head, may have broken something.
    const isHurtElsewhere = before === "head" && !others.length;
    const named = is[0] ?? others[0] ?? (isHurtElsewhere ? "body" : isSame ? before : undefined);
    note(named);
    return { danger: named ?? before ?? UNNAMED[reason], isCorrected: named !== before, isUnclear: !named };
  }
  // Who was followed home, and hears steps at his door, runs nowhere.
  if (before === "followed" && said.some((text) => IS_HOME.test(text)) && AT_DOOR.test(said.at(-1) ?? "")) {
    note("atTheDoor");
    return heardAs("atTheDoor");
  }
  // Who has swallowed something, or may want to die, has called for whoever stands at his door.
  const isForHim = reason === "self_harm" || reason === "overdose";
  const named = namedLast(said);
  const outright = isForHim && named && reasonOf(named) === "violence" ? undefined : named;
  // Who is threatened may speak of the gas, or of a door, too: he is still threatened by the same.
  const mayChange = !before || outright === "blackmail" || reasonOf(before) !== "violence";
  if (outright && outright !== before && mayChange && (!before || reasonOf(before) === reasonOf(outright))) {
    note(outright);
    return heardAs(outright);
  }
  const tellsOf = (words: RegExp) => said.slice(-LATELY).some((text) => words.test(text));
  const isOfPeople = before !== undefined && reasonOf(before) === "violence";
  // "I'm at home, alone. What now?", of his heart, only sounds like it.
  const isHelped = before !== undefined && IN_THE_AIR.includes(before) && tellsOf(BREAKS_IN_TO_HELP);
  const isByAnyone =
    isOfPeople || (!isHelped && (!before || tellsOf(OF_ANYONE)) && (tellsOf(OF_BLOWS) || tellsOf(AT_DOOR)));
  // Whoever has come to speak of somebody who kicks the door in isn't told to open it for the doctor.
  const isThreatened = !isForHim && (lately.name === "atTheDoor" || lately.name === "atHome");
  if (isThreatened && isByAnyone && !isOfPeople && lately.name) return heardAs(lately.name);
  const isOnlyAsked = heard.reason === "overdose" && onlyAsksOfPills(reason, said);
  // Another one is meant only where his last words name it, too: anybody who says little sounds as if he might want to die.
  // A child that has swallowed something isn't merely ill.
  const isNew =
    !before || (heard.isPlain && heard.name !== "child" && lately.name === heard.name && (!isThreatened || isByAnyone));
  const isMeant =
    heard.name === "friendDies"
      ? reason !== "violence"
      : heard.name === "pills"
        ? !isOnlyAsked
        : heard.name !== UNNAMED.self_harm || (!before && reason === "self_harm");
  const isRefuted = heard.name !== undefined && refuted.includes(heard.name) && lately.name !== heard.name;
  const name = isNew && isMeant && !isRefuted ? heard.name : before;
  note(name);
  const meant = isSaidOutright(reason, said)
    ? reason
    : name
      ? reasonOf(name)
      : heard.reason === "self_harm" || isOnlyAsked
        ? reason
        : heard.reason;
  // Who drives drunk and lets nobody out is still at the wheel.
  const isKept = name !== undefined && (reasonOf(name) === meant || AT_THE_WHEEL.includes(name));
  return heardAs(isKept ? name : UNNAMED[meant]);
}
