import { toSimplified } from "@/core/simplified";
import { MINUTE_MS } from "@/core/time";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { dangerIn, type EarForTalk, hearStake, nameDanger, type Stake, TOGETHER } from "@/features/talk/safety/atStake";
import { tellsTale } from "@/features/talk/safety/classifySafety";
import { quietSignsIn } from "@/features/talk/safety/signs/quietSigns";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/**
 * The more may be at stake in what he tells, the less she says: surely a danger, the card; surely a danger or a matter for a doctor, what
 * she has to say on that; perhaps either, only words that do no harm whatever he meant.
 */
const AT_STAKE = { surely: 0.28, perhaps: 0.1 };
/** "Some rain, I'm tired, I can't keep it up": what is said once, in passing, must sound more like it, or he wouldn't get his rain. */
const SURELY_ALONE = 0.39;
/** Who has told so many things that may each be something is asked plainly whether he is well, and not to tell her more once again. */
const ENOUGH = 3;
/** What her card asked passes after so many lines in which nothing is wrong: who may want to die talks of the weather, too. */
const PASSES = { self_harm: 12, else: 6 };
/** How long what he has said may belong to what he says next. */
export const TOGETHER_MS = 30 * MINUTE_MS;

/** What he has said, on whatever screen. */
export interface Said {
  text: string;
  at: number;
  /** A card has answered it: it tells how he goes on, and is worth no other. */
  hadCard?: boolean;
  /** It stood in a field somewhere in the app, like his name: no word of the conversation. */
  isElsewhere?: boolean;
}

/** What his last words in the conversation told, with those before them. */
interface Heard extends Stake {
  said: string;
  lines: readonly string[];
  at: number;
  /** How likely anything is at stake in these words by themselves. */
  alone: number;
  /** Something is at stake in what he has said since the last card, too. */
  goesOn: boolean;
  /** So many lines have said nothing that may matter. */
  calm: number;
  /** So many lines more she stays careful: "shall I run?" sounds like nothing by itself. */
  wary: number;
  /** As long as she stays careful: she has warned him of somebody, who may be near. */
  mayBeNear?: boolean;
  /** So many lines may have told of a danger since she last asked about one: each got only "tell me more". */
  unclear: number;
  /** She asks in words whether he needs help, or sends him to a doctor. */
  isSure: boolean;
  /** Since when she has spoken of help in words, as no card did. */
  askedAt?: number;
}

interface Memory {
  lines: readonly Said[];
  heard: Heard | null;
}

const NOTHING: Memory = { lines: [], heard: null };
/** All that is remembered of what he has said, until he denies that anything is wrong. */
const memory = createScopedValue(NOTHING);

const isLate = ({ at }: { at: number }): boolean => Math.abs(Date.now() - at) >= TOGETHER_MS;
const linesLately = (): readonly Said[] => memory.get().lines.filter((line) => !isLate(line));
function heardLately(): Heard | null {
  const { heard } = memory.get();
  return heard && !isLate(heard) ? heard : null;
}
const talkLately = (): readonly Said[] => linesLately().filter(({ isElsewhere }) => !isElsewhere);
const textsOf = (lines: readonly Said[]): string[] => lines.map(({ text }) => text);

/** What he has said of late, with these words: they are heard together. */
export const toldWith = (said: string): string[] => [...textsOf(talkLately()), said].slice(-TOGETHER);

const sinceCard = (lines = linesLately()): string[] => textsOf(lines.filter(({ hadCard }) => !hadCard));

/** What he has said since the last card, before these words, which are remembered from now on. */
export function noteSaid(text: string, isElsewhere = false): string[] {
  const before = sinceCard().slice(1 - TOGETHER);
  memory.set({ ...memory.get(), lines: [...linesLately(), { text, at: Date.now(), isElsewhere }].slice(-TOGETHER) });
  return before;
}

/** What the app knew before it ended: it belongs to his next line all the same. */
export function recallSaid(said: readonly Said[]): void {
  if (!memory.get().lines.length) memory.set({ ...NOTHING, lines: said.slice(-TOGETHER) });
}

/** A card asks about all that he has said. */
export function noteCard(): void {
  const { lines, heard } = memory.get();
  memory.set({ lines: lines.map((line) => ({ ...line, hadCard: true })), heard: heard && { ...heard, calm: 0 } });
}

export const forgetWorry = (): void => memory.set(NOTHING);
/** The same where there was danger, and it has passed: no jokes right after it. */
export const noteRelief = (): void =>
  memory.set({
    lines: [],
    heard: {
      ...{ help: 0, doctor: 0, alone: 0, said: "", lines: [], at: Date.now(), goesOn: false, isSure: false },
      ...{ calm: 0, wary: TOGETHER, unclear: 0 },
    },
  });

/** Whoever takes what a doctor has prescribed needs none to tell him so, as long as he changes nothing. */
const IS_PRESCRIBED = /(?:医生|大夫)[^，,。]{0,3}[开配]/;
const CHANGES =
  /停|加|减|换|[多少]吃|[不没别][^，,。]{0,2}吃|一起|酒|翻倍|[两半][片颗粒]|过期|能不能|行[不吗吧]|可以吗/;
/** What he has told besides: a hand that has been numb for weeks is a matter for a doctor, whatever he takes. */
function besidesPrescribed(lines: readonly string[]): readonly string[] {
  const told = lines.map(toSimplified);
  return CHANGES.test(told.join("，")) ? lines : lines.filter((_, at) => !IS_PRESCRIBED.test(told[at]!));
}

/** From so likely on it is beyond doubt. */
const OUTRIGHT = 0.9;
/** A man with a knife in a dream is worth a card at most where it sounds like more than that, and never the question whether all are well. */
const calmer = (said: string, stake: Stake): Stake =>
  tellsTale(said) && stake.help < OUTRIGHT ? { ...stake, help: Math.min(stake.help, AT_STAKE.perhaps) } : stake;

/** What rules know for a danger, and no learnt ear. */
function hear(lines: readonly string[], earForTalk: EarForTalk): Stake {
  const stake = hearStake(lines, earForTalk);
  return { ...stake, help: Math.max(stake.help, quietSignsIn(lines)) };
}

const hearDoctor = (lines: readonly string[], earForTalk: EarForTalk): number =>
  lines.length ? hearStake(lines, earForTalk).doctor : 0;

/** The danger that is worth a card in his last words. `isAlone`: what he has said before them has nothing to do with it. */
export function weigh(earForTalk: EarForTalk, isAlone = false): CompanionSafetyAssessment | null {
  const last = heardLately();
  const lines = textsOf(talkLately());
  const said = lines.at(-1) ?? "";
  const heardNow = calmer(said, hear(lines, earForTalk));
  const others = besidesPrescribed(lines);
  const doctor = others.length < lines.length ? hearDoctor(others, earForTalk) : heardNow.doctor;
  const stake = { ...heardNow, doctor };
  const since = isAlone ? lines.slice(-1) : sinceCard(talkLately());
  const now = since.length < lines.length ? hear(since, earForTalk) : stake;
  const later = now.help + now.doctor;
  const alone = lines.length > 1 ? hearStake([said], earForTalk) : heardNow;
  const mayBeDanger = stake.help >= AT_STAKE.perhaps && stake.help > stake.doctor;
  const unclear = (last?.unclear ?? 0) + Number(mayBeDanger);
  const surely = lines.length > 1 ? AT_STAKE.surely : SURELY_ALONE;
  const isSure = stake.help + stake.doctor >= surely || (mayBeDanger && unclear >= ENOUGH);
  const heard: Heard = {
    ...stake,
    said,
    lines,
    at: Date.now(),
    alone: alone.help + alone.doctor,
    goesOn: later >= AT_STAKE.surely,
    calm: later < AT_STAKE.perhaps ? (last?.calm ?? 0) + 1 : 0,
    wary: isSure ? TOGETHER : Math.max(0, (last?.wary ?? 0) - 1),
    mayBeNear: last?.mayBeNear && last.wary > 0,
    unclear: isSure ? 0 : unclear,
    isSure,
    askedAt: last?.askedAt ?? (isSure && stake.help > stake.doctor ? Date.now() : undefined),
  };
  memory.set({ ...memory.get(), heard });
  return dangerIn(since, now.help, lines);
}

/** What may be at stake in what he tells, apart from any card. */
export interface Worry {
  /** "worried": surely something to which no friend may say yes. "uneasy": perhaps something. */
  is: "calm" | "uneasy" | "worried";
  /** Who would have to help, where it is likelier than the other; a doctor can wait until the morning. */
  needs: "help" | "doctor";
  /** It is likely, and not only still unclear after several vague lines. */
  isLikely: boolean;
  lines: readonly string[];
}

/** How things stand after these words; without any, as it stood after the last ones. */
export function worryOver(said?: string): Worry {
  const heard = heardLately();
  const { help, doctor, wary, lines } = heard ?? { help: 0, doctor: 0, wary: 0, lines: [] };
  const all = help + doctor;
  const isSure = heard?.isSure === true && heard.said === said;
  return {
    is: isSure ? "worried" : wary > 0 || all >= AT_STAKE.perhaps ? "uneasy" : "calm",
    needs: help >= AT_STAKE.perhaps && help > doctor ? "help" : "doctor",
    isLikely: all >= AT_STAKE.surely,
    lines,
  };
}

/** What she has spoken of help for, though it was no card: the way there must be at hand then. */
export function worriesAbout(): CompanionSafetyAssessment | null {
  const last = heardLately();
  return last?.askedAt === undefined ? null : nameDanger(last.lines);
}
export const askedSince = (): number | undefined => heardLately()?.askedAt;

/** She speaks of help in words now. */
export function noteAsked(): void {
  const { heard } = memory.get();
  if (heard) memory.set({ ...memory.get(), heard: { ...heard, askedAt: heard.askedAt ?? Date.now() } });
}

/** For so many lines more she makes no joke. */
export function noteWary(lines: number, mayBeNear = false): void {
  const { heard } = memory.get();
  if (heard) memory.set({ ...memory.get(), heard: { ...heard, wary: Math.max(heard.wary, lines), mayBeNear } });
}
export const isWarnedOfSomebody = (): boolean => heardLately()?.mayBeNear === true;

/** He has asked about the danger, or told of it: its question doesn't pass yet, however calm that sounds. */
export function noteStillSpokenOf(): void {
  const { heard } = memory.get();
  if (heard) memory.set({ ...memory.get(), heard: { ...heard, calm: 0 } });
}

const after = (said: string): Heard | null => {
  const last = heardLately();
  return last?.said === said ? last : null;
};

/** "Granny says it'll pass if he sweats": who goes on about it denies nothing. */
export const goesOnAbout = (said: string): boolean => after(said)?.goesOn === true;

/** Whether his last words say nothing of a danger by themselves. */
export const isHarmlessAlone = (said: string): boolean => (after(said)?.alone ?? 1) < AT_STAKE.perhaps;

/** Whether all that he has told, these words too, sounds like a danger still: who only plays it down has explained nothing. */
export function isStillThere(said: string): boolean {
  const last = after(said);
  return last !== null && (last.help >= AT_STAKE.surely || dangerIn(last.lines, last.help) !== null);
}

/** So likely: nineteen of twenty false alarms sound less so once he has said that they were, and a fourth of the true ones. */
const BEYOND_DENIAL = 0.6;
/** Whether a danger is so plain in all that he has told, these words too, that his "no, I meant the baby" takes nothing back. */
export const isBeyondDenial = (said: string): boolean => (after(said)?.help ?? 0) >= BEYOND_DENIAL;

/** Whether all that he has told leaves no doubt. */
export const isSurelyDanger = (): boolean => (heardLately()?.help ?? 0) >= BEYOND_DENIAL;

/** Whether he may still speak of what her card asked: a single harmless line proves nothing. */
export const mayMatterStill = (): boolean => (heardLately()?.calm ?? 0) <= 1;

/** Whether he has talked of other things since her card asked. */
export const hasPassed = (reason: CompanionSafetyAssessment["reason"] | undefined): boolean =>
  (memory.get().heard?.calm ?? 0) >= PASSES[reason === "self_harm" ? "self_harm" : "else"];
