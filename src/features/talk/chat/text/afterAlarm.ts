import { isInMainland } from "@/core/emergencyCall";
import { isHelpNeeded } from "@/core/quiet";
import { toSimplified } from "@/core/simplified";
import { CRISIS_NUMBERS } from "@/features/mind/cbti/copy/crisisNumbers";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { classifyCompanionSafety, isUneasy } from "@/features/talk/safety/classifySafety";
import {
  isBareNo,
  isMereCry,
  isMereLikeness,
  isPlainDenial,
  isSeenTo,
  saysWhatItWas,
  speaksOfOther,
} from "@/features/talk/safety/denial";
import { hearAfterAlarm, soundsWell } from "@/features/talk/safety/learnt/afterAlarm";
import { calmedBy, lastAlarmReason, takenBackBy, wasAlarmedLately, wasAskedLately } from "../routing/dangerEar";
import { namesComplaint } from "../routing/intentClassifier";
import { isStillThere } from "../routing/worry";
import { ASKED_ONCE, DENIED } from "./afterAlarmAsked";
import { CALLED, IN_CARE } from "./afterAlarmCalled";
import {
  findDanger,
  findHelp,
  type Heard,
  hearKind,
  isArmed,
  isStillAsked,
  needsSugar,
  type Told,
  wasAskedOnce,
} from "./afterAlarmHeard";
import { GREETINGS, IN_MAINLAND, type LinesAfter, LOW_SUGAR, UNCALLED } from "./afterAlarmLines";

const { hotline, ambulance, police } = CRISIS_NUMBERS;

const tellToCall = (isMainland = isInMainland()): string => (isMainland ? `打 ${ambulance}` : "打当地急救电话");
const tellToCallPolice = (isMainland = isInMainland()): string => (isMainland ? `打 ${police}` : "打当地报警电话");

const withNumbers = (line: string): string =>
  line.replace("{call}", tellToCall()).replace("{police}", tellToCallPolice()).replace("{hotline}", hotline);

/** To somebody who was asked whether he is in danger, and is not: what he had said is answered next. */
const CALMED = "是我多心了。";

const soundsWrong = (text: string): boolean =>
  !isMereCry(text) && (classifyCompanionSafety(text) !== null || isUneasy(text, []));

const SURELY_WELL = 1;
/** "He's two, that's my son": more than a mere no. */
const explains = (said: string): boolean =>
  saysWhatItWas(said) || (!isPlainDenial(said) && soundsWell([said]) > SURELY_WELL);

/** Who says no more than that it is nothing may be wrong, and hears what would be serious. */
function calm(said: string): string {
  const denied = calmedBy(said);
  const isThere = isStillThere(said) && !isBareNo(said);
  if (!denied || !(isThere || (!explains(said) && denied.words.some(soundsWrong)))) return CALMED;
  const danger = findDanger([{ text: said, at: Date.now() }], denied);
  const warning = DENIED[danger] ?? (isThere ? UNCALLED[danger].playsDown?.[0] : undefined);
  return warning ? withNumbers(warning) : CALMED;
}

export const GO_ON = "你接着说，我听着。";

/** What comes before the answer to whoever denies a danger, or takes an alarm back; nothing for all others, nor where an earlier one still holds. */
export function ownUp(said: string): string {
  const takenBack = takenBackBy(said);
  if (calmedBy(said)?.denial === "also") return wasAlarmedLately() ? "" : calm(said);
  if (!takenBack || isHelpNeeded()) return "";
  if (!takenBack.hasPassed) return "是我听岔了。";
  const isOfBody = lastAlarmReason() !== "violence";
  const advice = isOfBody && !isSeenTo(said) ? "不难受了，也尽快让医生看看。" : "";
  return `那就好。${advice}要是又不对劲，别等，先${isOfBody ? tellToCall() : tellToCallPolice()}。`;
}

/** To whoever says that there is no danger, or that it is somebody else's, who may still need help. */
export function answerToDenial(said: string, isAnswerNext = false): string {
  if (takenBackBy(said)) return isHelpNeeded() ? stayWithWords(said) : ownUp(said) + GO_ON;
  // There was another alarm before the one that he denies.
  if (wasAlarmedLately() && !speaksOfOther(said)) return stayWithWords(said);
  // "My patient's family say so" leaves somebody who may want to die; "that's my son, he's two" leaves nobody in danger.
  const { reason, words = [] } = calmedBy(said) ?? {};
  const isOthersDespair = reason === "self_harm" && !isMereLikeness(words);
  const answer =
    speaksOfOther(said) && (isOthersDespair || soundsWell([said]) <= SURELY_WELL)
      ? `明白，不是你。那边要是还有危险，先${tellToCall()}，别让人落单。`
      : calm(said);
  return isAnswerNext ? answer : answer + GO_ON;
}

/**
 * Whether Velmo, by herself, answers with a word about help: always after an alarm; after a mere question, where what he says
 * still belongs to it.
 */
export const staysWith = (words: string): boolean => isHelpNeeded() || (wasAskedLately() && isStillAsked(words));

/** Her last lines, so that she says none of them twice in a row. */
let given: readonly string[] = [];
const REMEMBERED = 40;

function sayOneOf(lines: readonly string[]): string {
  const line = pickFresh(lines, given);
  given = [...given, line].slice(-REMEMBERED);
  return withNumbers(line);
}

function say({ any, ...lines }: LinesAfter, kind: Heard["kind"], more: readonly string[]): string {
  const own = (kind && lines[kind]) ?? any;
  const fresh = own.filter((line) => !given.includes(line));
  return sayOneOf(fresh.length ? fresh : [...new Set([...own, ...any, ...(lines.talk ?? []), ...more])]);
}

/** Who dares not call an ambulance or speak aloud needs another number first. */
const DARES_NOT_CALL: readonly Heard["kind"][] = ["refuses", "uncalled", "asksHow"];

/**
 * What Velmo says by herself to somebody in danger: one thing to do now, by what he says, where he is, and whether help was
 * called. `told` is what he has said of late before it.
 */
export function stayWithWords(words = "", told: readonly Told[] = []): string {
  const danger = findDanger([...told, { text: words, at: Date.now() }]);
  const help = findHelp(danger, words, told);
  const kind = isArmed(danger, words, told) ? "armed" : hearKind(words, danger, help).kind;
  if (help !== "inCare" && needsSugar(danger, words, told)) return say(LOW_SUGAR, kind, []);
  if (help !== "none") return say((help === "called" ? CALLED : IN_CARE)[danger], kind, []);
  const isVague = !kind || kind === "playsDown" || kind === "talk" || (kind === "waits" && danger === "despair");
  const asking = isVague && wasAskedOnce(danger, words, told) ? ASKED_ONCE[danger] : undefined;
  if (asking) return sayOneOf(asking);
  const nearby = isInMainland() ? IN_MAINLAND[danger] : undefined;
  if (nearby && kind && DARES_NOT_CALL.includes(kind) && !given.includes(nearby)) return sayOneOf([nearby]);
  return say(UNCALLED[danger], kind, nearby ? [nearby] : []);
}

export const greetAfterAlarm = (): string => withNumbers(GREETINGS[findDanger([])]);

const SURELY_ASKS = 0.6;
const NOT_KNOWN: readonly string[] = [
  "隔着手机，我不敢说没事。拿不准就去急诊问一声，夜里也有人；忽然重了，就{call}。",
  "这个得医生看了才知道。等不了就去急诊，更难受了就{call}。",
];

/** To who asks whether it is serious, where he has told of a complaint and no alarm was raised; null to all others. */
export const answerIfGrave = (words: string, told: readonly Told[]): string | null =>
  told.some(({ text }) => namesComplaint(text)) && hearAfterAlarm(words, "body").asksIfGrave >= SURELY_ASKS
    ? sayOneOf(NOT_KNOWN)
    : null;

const TIGHT_CHEST = /(?:胸|心口)[^，,。\s]{0,4}(?<!不|没有?)[闷堵憋]/;

/** A tight chest is no alarm by itself, but whoever has it must know what would be one. */
export const warnOfChest = (words: string): string | null =>
  TIGHT_CHEST.test(toSimplified(words))
    ? `先坐起来歇一会儿。要是胸口还疼、出冷汗、胳膊发麻，或者喘不上气，别等，${tellToCall()}。`
    : null;
