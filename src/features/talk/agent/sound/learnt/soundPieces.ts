import { runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { isForLonger, readSoundLength } from "../soundLength";
import { levelIn } from "../soundLevel";
import { type Heard, isMusic, type NamedSound, soundsNamedIn } from "../soundNames";

/** What somebody hears while he speaks: nothing, or these sounds. */
export interface Hearing {
  isOn: boolean;
  sounds: readonly SoundKind[];
}

/** Songs are told from all else that the app hasn't got: many call whatever plays a song. */
export type SoundKind = Heard | "music" | "other";
export const kindOf = (sound: NamedSound): SoundKind => sound.heard ?? (isMusic(sound) ? "music" : "other");

/** One kind of sound that a message names, and where in its text. */
export interface Mention {
  kind: SoundKind;
  /** By its surest name: "the crackling campfire" is the campfire. */
  sound: NamedSound;
  isHeard: boolean;
  places: readonly number[];
}

/** What a message says, as the tables read it. */
export interface SaidOfSound {
  /** Each sound is a sign, each number another, and whatever is no word a comma. */
  text: string;
  mentions: readonly Mention[];
  /** For how long something is to play, in minutes; 0 when no time is told. */
  minutes: number;
  /** "Ten minutes more". */
  isForLonger: boolean;
  /** How loud it is to be, from 0 to 1, where that is told. */
  level: number | null;
  isOn: boolean;
}

const HEARD = "♪";
const UNHEARD = "♫";
const FIGURES = /[\d一两二三四五六七八九十百几]+/gu;
/** In the table, a space ends a piece. */
const NO_WORDS = /[^\p{L}\p{N}]+/gu;
const general = (text: string): string => text.replace(FIGURES, "数").replace(NO_WORDS, ",");

export function readSaidOfSound(message: string, { isOn, sounds: heard }: Hearing, now?: Date): SaidOfSound {
  const plain = plainText(message).toLowerCase();
  const mentions = new Map<SoundKind, Mention & { places: number[] }>();
  let text = "";
  let end = 0;
  for (const sound of soundsNamedIn(plain)) {
    const kind = kindOf(sound);
    const isHeard = isOn && (kind === "music" || heard.includes(kind));
    text += general(plain.slice(end, sound.at));
    const known = mentions.get(kind);
    const surest = known && known.sound.rank <= sound.rank ? known.sound : sound;
    mentions.set(kind, { kind, sound: surest, isHeard, places: [...(known?.places ?? []), text.length] });
    text += isHeard ? HEARD : UNHEARD;
    end = sound.at + sound.words.length;
  }
  text += general(plain.slice(end));
  const minutes = readSoundLength(plain, now);
  return {
    text,
    mentions: [...mentions.values()],
    minutes,
    isForLonger: minutes > 0 && isForLonger(plain),
    level: levelIn(plain),
    isOn,
  };
}

/** What many words have in common that mean the same here. */
const SIGNS: Readonly<Record<string, RegExp>> = {
  past: /以前|从前|小时候|那时|年轻时?|当年|老早|过去|刚才|早就|已经|刚刚|昨[天晚]|头先|上次|上回/u,
  denied: /别|莫|甭|(?<![能要可])不[想要必用许准能关停换]|唔好|覅|勿要|白(?=关|停|换|放)/u,
  asked: /[帮给替]我|麻烦|请|俺/u,
  question: /[吗没不伐](?:,|$)|什么|啥|怎么|咋|多少|[几哪谁]|是不是|有没有/u,
  others: /他|她|妈|爸|老[公婆]|孩子|娃|宝宝|你们/u,
  night: /整[夜晚]|[数一][夜晚宿]|天亮|早上|通宵|整宿|到天/u,
  asleep: /睡着|睡熟|睡过去|困着|瞓着|眯着|睡死/u,
  small: /[小轻低细弱柔收]/u,
  big: /[大响高]/u,
  off: /[关停掐熄灭撤]|闭嘴|收声|安静/u,
  change: /换|别的|其[他它]/u,
  earlier: /刚才|刚刚|之前|前头|上一|上个|头先|原来|回去|回来|昨/u,
  takenBack: /算了|不对|不是|还是/u,
};
const signsIn = (text: string): string[] => Object.keys(SIGNS).filter((name) => SIGNS[name]?.test(text));

/** "Don't turn it down" speaks of softer, and against it: what else is said in a clause that denies something. */
const deniedIn = (text: string): string[] =>
  text.split(",").flatMap((clause) => {
    const signs = signsIn(clause);
    return signs.includes("denied") ? signs.map((name) => `#not:${name}`) : [];
  });

/** What a message is made of, for the tables that tell whether it is said to the sound, and what is to be done. */
export function piecesOf({ text, mentions, minutes, isOn }: SaidOfSound): string[] {
  const trimmed = text.replace(/^,|,$/g, "");
  const state = isOn ? "on" : "off";
  const signs = signsIn(trimmed);
  return [
    ...runsOf(trimmed.replaceAll(UNHEARD, HEARD), 3),
    ...signs.flatMap((name) => [`#${name}`, `#${state}:${name}`]),
    ...signsIn(trimmed.slice(trimmed.lastIndexOf(",") + 1)).map((name) => `#last:${name}`),
    ...deniedIn(trimmed),
    ...mentions.flatMap(({ kind, isHeard }) => [`#${kind}:${isHeard}`, `#named:${isHeard}`]),
    // In silence "the sea" may ask for it; "it's raining" tells, and so does "ding-dong".
    ...(isOn ? [] : mentions.map(({ sound }) => `=${general(sound.words)}`)),
    `#${state}`,
    `#names${Math.min(3, mentions.length)}`,
    `#long${Math.min(8, Math.floor(Math.sqrt(trimmed.length)))}`,
    ...(minutes ? ["#minutes"] : []),
  ];
}

const REACH = 8;
const LONGEST_RUN = 3;

function runsIn(text: string): string[] {
  const starts = Array.from(text, (_, index) => index);
  return starts.flatMap((start) =>
    Array.from({ length: Math.min(LONGEST_RUN, text.length - start) }, (_, more) =>
      text.slice(start, start + more + 1),
    ),
  );
}

/** What stands around a sound, wherever it is named, for the table that tells what part it has. */
export function piecesAround({ kind, isHeard, places }: Mention, { text, mentions, isOn }: SaidOfSound): string[] {
  const state = isHeard ? "+" : "-";
  const first = mentions[0]?.places[0];
  const last = Math.max(...mentions.flatMap((mention) => mention.places));
  const around = places.flatMap((at) => {
    const before = text.slice(Math.max(0, at - REACH), at);
    const after = text.slice(at + 1, at + 1 + REACH);
    const [near = ""] = after.split(",");
    const nearBefore = before.slice(before.lastIndexOf(",") + 1);
    const next = [1, 2, 3].flatMap((length) => [`E${before.slice(-length)}`, `B${after.slice(0, length)}`]);
    return [
      ...runsIn(before).map((run) => `L${run}`),
      ...runsIn(after).map((run) => `R${run}`),
      ...runsIn(nearBefore).map((run) => `l${run}`),
      ...runsIn(near).map((run) => `r${run}`),
      ...next,
      ...next.map((piece) => state + piece),
      `M${before.slice(-1)}_${after.slice(0, 1)}`,
      `#first:${at === first}`,
      `#last:${at === last}`,
      `#first:${at === first}:last:${at === last}${state}`,
      ...(near || nearBefore ? [] : [`#alone${state}`]),
    ];
  });
  const others = mentions.filter((mention) => mention.kind !== kind);
  return [
    ...around,
    ...runsOf(text.replaceAll(UNHEARD, HEARD), 2).map((run) => `W${run}`),
    `#${kind}`,
    `#${state}`,
    `#${kind}${state}`,
    `#on:${isOn}`,
    `#others:${others.length}`,
    `#others:${others.length}${state}`,
    ...others.map((other) => `#beside:${other.isHeard}${state}`),
  ];
}
