import { hash31 } from "@/core/hash";
import { findClauses } from "@/core/plainText";
import { keepCompany } from "@/features/mind/velmo/said/company";
import { hearMoment, shareOf } from "@/features/mind/velmo/said/moment";
import type { SaidKind } from "@/features/mind/velmo/said/saidKinds";
import { FUNNY, GLAD, PAST, PLANS, TELLS, TENDER } from "./everyday";
import { BLAMES, HURT, LONELY, LOSS, WORRIED } from "./heavy";
import { BYE, HELLO, SCOLDS, STOPS, THANKS, YES } from "./manners";
import { ANNOYED, AWAKE, BORED, NOISE, TIRED } from "./nights";
import { ABOUT_YOU, EXPLAINED, KNOWLEDGE, OPINION } from "./questions";
import type { Replies } from "./replies";

const REPLIES: Readonly<Record<Exclude<SaidKind, "away" | "goeson">, Replies>> = {
  hello: HELLO,
  bye: BYE,
  thanks: THANKS,
  yes: YES,
  glad: GLAD,
  funny: FUNNY,
  tender: TENDER,
  tired: TIRED,
  annoyed: ANNOYED,
  noise: NOISE,
  hurt: HURT,
  loss: LOSS,
  worried: WORRIED,
  blames: BLAMES,
  lonely: LONELY,
  awake: AWAKE,
  bored: BORED,
  past: PAST,
  plans: PLANS,
  tells: TELLS,
  opinion: OPINION,
  aboutyou: ABOUT_YOU,
  scolds: SCOLDS,
  knowledge: KNOWLEDGE,
  stops: STOPS,
};

/** The words that are for what this message speaks of. */
const special = (replies: Replies, message: string): string[][] =>
  replies.flatMap((reply) => {
    if (typeof reply === "string") return [];
    const [subject, ...words] = reply;
    return subject.test(message) ? [words] : [];
  });

/** So sure of the kind, its longer words fit. */
const CERTAIN = 0.75;
/** Words for a loss can be borne by who had none, but not the other way round. */
const SURE_OF_GRIEF = 0.5;
const GRAVE: readonly SaidKind[] = ["loss", "hurt"];
const MAY_BE = 0.2;
/** Kinds whose words would sound careless to who may be hurt. */
const LIGHT: readonly SaidKind[] = ["funny", "bored", "plans"];

/** Who tells on, or speaks to her, wants an answer to just that: the phone's own are better than any that fits the kind. */
const NEEDS_ITS_OWN: readonly SaidKind[] = ["tells", "opinion", "aboutyou", "scolds"];

const ASKS_WHY = /为什么|为啥|为何|怎么(?:老|总|就|会|才)|有用吗|影响|是什么/;

/** The words for what he says last, of all that he has said this evening; null where it isn't certain what that is. */
function repliesTo(said: readonly string[]): Replies | null {
  const message = said.at(-1) ?? "";
  const moment = hearMoment(said);
  const mayBeGrave = moment && shareOf(moment.heard, GRAVE) >= MAY_BE;
  // "明天早上吃包子还是面" wants no words for a hard choice.
  if (!moment || (message.includes("还是") && !mayBeGrave)) return null;
  const { kind, sureness } = moment.heard;
  const isQuestion = (sureness < CERTAIN || kind === "opinion") && ASKS_WHY.test(message);
  if (isQuestion && special(KNOWLEDGE, message).length) return KNOWLEDGE;
  const isCareless = LIGHT.includes(kind) && mayBeGrave;
  const isSure = sureness >= (GRAVE.includes(kind) ? SURE_OF_GRIEF : CERTAIN);
  if (!isSure || isCareless || kind === "away" || kind === "goeson") return null;
  const replies = REPLIES[kind];
  return NEEDS_ITS_OWN.includes(kind) && !special(replies, message).length ? null : replies;
}

const SHORTEST_QUOTE = 4;
const LONGEST_QUOTE = 12;
/** What is said to her, or asked, sounds odd when she says it back. */
const IS_SAID_TO_HER = /[你您妳侬「」]|会不会|要不要|是不是|该不该|哈哈|[吗嘛呢吧么?？]$/;

/** The longest clause of his that is short enough to be said back to him. */
const quoteOf = (message: string): string | undefined =>
  findClauses(message)
    .map(({ words }) => words)
    .filter(({ length }) => length >= SHORTEST_QUOTE && length <= LONGEST_QUOTE)
    .filter((words) => !IS_SAID_TO_HER.test(words))
    .sort((a, b) => b.length - a.length)[0];

const LONGEST_MEMORY = 300;

/** Words for a message: those for what it speaks of come first, and the least used. */
function choose(replies: Replies, message: string, quote: string | undefined, before: readonly string[]): string {
  const meant = special(replies, message);
  const isExplained = replies === KNOWLEDGE && meant.length > 0;
  const general = (isExplained ? EXPLAINED : replies).filter((reply) => typeof reply === "string");
  const groups = [...meant, general].map((words) => words.filter((text) => quote || !text.includes("「」")));
  const fresh = groups.map((words) => words.filter((text) => !before.includes(text))).find(({ length }) => length > 0);
  const oldest = groups.flat().sort((a, b) => before.lastIndexOf(a) - before.lastIndexOf(b));
  return fresh?.[hash31(message) % fresh.length] ?? oldest[0] ?? "";
}

/** What the phone says only while nobody else can answer: that there is no network, or the few notes that may be meant. */
const SAID_ALONE = /网|连不上|^我记着的有/;

/**
 * Answers the last of these messages. `before` holds what was answered until now, the newest last, and grows: nothing is said
 * twice while there are other words. `phones` is what the phone would say by itself: it knows its sleep tips and what he had noted.
 */
export function answer(said: readonly string[], before: string[], phones = ""): string {
  const message = said.at(-1) ?? "";
  const quote = quoteOf(message);
  const replies = repliesTo(said);
  const knowsNothing = !replies || (replies === KNOWLEDGE && !special(replies, message).length);
  const own = knowsNothing && !SAID_ALONE.test(phones) ? phones : "";
  const chosen = own || (replies ? choose(replies, message, quote, before) : keepCompany(said, before));
  before.push(chosen);
  before.splice(0, before.length - LONGEST_MEMORY);
  return chosen.replace("「」", `「${quote}」`);
}
