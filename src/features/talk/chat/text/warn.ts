import { clausesOf, plainText } from "@/core/plainText";
import { MINUTE_MS } from "@/core/time";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { findWhen } from "@/features/mind/velmo/said/when";
import { reasonOf } from "@/features/talk/safety/dangers";
import { saysWhatItWas } from "@/features/talk/safety/denial";
import { hearTurn } from "@/features/talk/safety/learnt/afterAlarm";
import { findWarning, type Warning } from "@/features/talk/safety/warnings/findWarning";
import { wasExplained } from "../routing/assessDanger";
import { alarmToAnswer, wasAlarmedLately } from "../routing/howThingsStand";
import { speaksOfElse } from "../routing/speaksOfElse";
import { noteAsked, noteWary, toldWith, type Worry, worriesAbout } from "../routing/worry";
import { noteDanger, UNNAMED } from "./findDanger";
import { givenLately, noteGiven } from "./given";
import { NAMES_HELP, nameHelp, withNumbers } from "./wayToHelp";

/** Who would have to help, where it sounds like more than a thing told in passing. */
type Needs = Worry["needs"] | undefined;

interface Warned {
  warning: Warning;
  /** In answer to these words. */
  said: string;
  /** How often he has gone on about it. */
  step: number;
  at: number;
  /** So often he has talked of something else since. */
  left: number;
}
/** What she has just warned of. */
const warned = createScopedValue<Warned | null>(null);
const STILL_MEANT_MS = 10 * MINUTE_MS;
/** After so many lines of other things "I'm off to bed" says nothing of it. */
const LEFT = 2;
/** So many lines more she makes no joke. */
const WARY = 2;

/** "那就开着了 睡了", "就一晚上": he does it all the same. */
const LETS_BE =
  /睡了|晚安|先睡|就这样|不管|算了|懒得|反正|就[一这]?[晚次会]|每天|一直|以前|[都也]没事|[开放烤充点烧搁插抱](?:着|它?一[晚夜会])|小档|十分钟|洗[头澡完]|等会|待会|再[看说去]/;

/** "好 我关了", "拔掉了": then there is nothing more to say of it. "关了裤子干不了" objects. */
const OBEYS = /(?:关|拔|收|挪|搬|移|灭|停|熄|拿|扔|倒)(?:掉|好|走|开)?了[啊哦呀哈吧]*(?:$|[，,。\s])/;
const IS_GLAD = ["好，这下我放心了。", "这就对了。"];
/** What he may answer to a warning with one tap: her next line is a plain no, or tells more. */
const OBJECTS = "真的不行吗？";
const ASKS_MORE = "还要注意什么？";
const AGREES = "好，听你的";
const IS_NO = /^不[行能]/;

/** "到底行不行", "就一会儿没事吧": a question without a thing is of what she has just spoken of. */
const WANTS_LEAVE =
  /^[^，,。]{0,8}(?:行不行|行不|行吗|能不能|可以[吗不]|可以[^，,。]{0,6}[咯喽了吧啊]$|要不要紧|没事吧|到底)/;

/** What is no emergency, and no matter for a friend alone. */
const NAMES_DOCTOR = /医生|医院|急诊|门诊|药师|产科/;
const ASK_DOCTOR = "拿不准就问医生。";
function nameWay(line: string, { danger = UNNAMED.acute_symptom }: Warning, needs: Needs): string {
  if (needs === "help") return nameHelp(line, danger);
  return needs === "doctor" && !NAMES_DOCTOR.test(line) && !NAMES_HELP.test(line) ? ASK_DOCTOR : "";
}

function say(warning: Warning, said: string, step: number, needs: Needs): string {
  const known = warning.says[step]!;
  const line = known + nameWay(known, warning, needs);
  warned.set({ warning, said, step, at: Date.now(), left: 0 });
  noteWary(WARY, warning.danger !== undefined && reasonOf(warning.danger) === "violence");
  if (warning.danger) noteGiven(warning.danger, line);
  if (warning.danger && NAMES_HELP.test(line)) {
    noteAsked();
    noteDanger(warning.danger, alarmToAnswer().since);
  }
  return withNumbers(line);
}

export const forgetWarning = (): void => warned.set(null);

/** What he may answer with one tap where these words of hers have just warned him; null where they haven't. */
export function suggestAfterWarning(text: string): string[] | null {
  const { warning, step } = warned.get() ?? {};
  if (!warning || step === undefined || !text.includes(withNumbers(warning.says[step]!))) return null;
  const next = warning.says[step + 1];
  return next ? [IS_NO.test(next) ? OBJECTS : ASKS_MORE, AGREES] : [AGREES];
}

/** "关了裤子干不了啊" speaks of the same trousers; "那开小档行不" can only be meant so. */
function goesOn(words: string, { warning: { when }, said, left }: Warned): boolean {
  const text = plainText(words);
  if (words === ASKS_MORE || clausesOf(words).some((clause) => WANTS_LEAVE.test(clause))) return true;
  if (saysWhatItWas(words)) return false;
  if (findWhen(when, text, plainText(said), "")) return true;
  const turn = hearTurn(words);
  // "你多大年纪了", after a warning of his belly, is of something else.
  const isAsked = turn !== undefined && turn !== "done" && asksAny(words) && !speaksOfElse(words);
  return (left < LEFT && LETS_BE.test(text)) || isAsked;
}

/**
 * To who tells in passing of what may become an emergency: a warning, and no joke; then to what he objects. Null to all others.
 * `needs`: it sounds like more than that.
 */
export function warn(words: string, needs?: Needs): string | null {
  // As long as an alarm counts, another danger is heard by the ear; and he has said that it was none.
  if (wasAlarmedLately() || wasExplained(words)) return null;
  const last = warned.get();
  const known = last && Date.now() - last.at < STILL_MEANT_MS ? last : null;
  const worry = worriesAbout();
  // Who talks of something that sounds like a danger has named it before.
  const before = needs ? toldWith(words).filter((line) => line !== words) : [];
  const heard = findWarning(words, before.join("，"));
  // "Knock? I don't know my neighbours", said of his tablets, tells of nobody at the door.
  const isOther = worry !== null && heard?.danger !== undefined && reasonOf(heard.danger) !== worry.reason;
  const found = isOther ? undefined : heard;
  if (found && found !== known?.warning) return say(found, words, 0, needs);
  if (known && !found && (words === AGREES || OBEYS.test(plainText(words)))) {
    warned.set(null);
    return pickFresh(IS_GLAD, givenLately());
  }
  // What sounds like a danger right after it is of the same, whatever else it sounds like.
  if (!known || !(needs || goesOn(words, known))) {
    if (known) warned.set({ ...known, left: known.left + 1 });
    return null;
  }
  // Who has heard all of it is told of the danger itself.
  return known.step + 1 < known.warning.says.length ? say(known.warning, known.said, known.step + 1, needs) : null;
}
