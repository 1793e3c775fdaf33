import { type Decided, decide } from "./learnt/decideSound";
import { DEEDS, type Deed, type Part } from "./learnt/soundLabels";
import type { Hearing, Mention, SaidOfSound } from "./learnt/soundPieces";
import { SOFTEST } from "./soundLevel";
import { standsInFor } from "./soundNames";
import type { SoundWish } from "./soundWish";
import { findTurned } from "./turnedSounds";

interface Likely<T> {
  is: T;
  share: number;
}
const likeliest = <T extends { share: number }>(all: readonly T[]): T | undefined =>
  all.reduce<T | undefined>((best, one) => (best && best.share >= one.share ? best : one), undefined);

const HALF = 0.5;

const OFF: readonly Deed[] = ["pause", "stop", "silence"];
const MATTERS = ["sound", "loudness", "end"] as const;
type Matter = (typeof MATTERS)[number];
/** Of each matter one deed is done at most. */
const MATTER_OF: Readonly<Record<Deed, Matter>> = {
  any: "sound",
  another: "sound",
  goOn: "sound",
  back: "sound",
  keep: "sound",
  tell: "sound",
  pause: "sound",
  stop: "sound",
  silence: "sound",
  softer: "loudness",
  louder: "loudness",
  timer: "end",
  untilAsleep: "end",
  allNight: "end",
};
const deedsOf = (matter: Matter): Deed[] => DEEDS.filter((deed) => MATTER_OF[deed] === matter);
const EITHER = MATTERS.map(deedsOf);
/** What goes without saying where a certain sound is named. */
const OF_SOUND = deedsOf("sound");
const LATER: readonly Deed[] = ["timer", "untilAsleep"];

/** The likeliest deed of each matter. */
const likelyDeeds = ({ said, deeds }: Decided): Likely<Deed>[] =>
  EITHER.flatMap(
    (row) => likeliest(row.map((is) => ({ is, share: is === "timer" && !said.minutes ? 0 : deeds[is] }))) ?? [],
  );

/** "Off in an hour" doesn't end it now, and "quiet for five minutes" does. */
function withoutOpposites(deeds: readonly Likely<Deed>[]): Likely<Deed>[] {
  const opposites = deeds.filter(({ is }) => OFF.includes(is) || LATER.includes(is));
  const one = likeliest(opposites);
  return deeds.filter((deed) => deed === one || !opposites.includes(deed));
}

type Named = Likely<Part> & { mention: Mention };

/** What stands before a sound that isn't to be heard: "I don't want to hear the rain". "Why don't you play it?" wants it. */
const DENIES =
  /(?<![要用能想会敢么咋啥嘛还])(?:不(?:要|想|用|必|爱|需要)|不(?=[听放])|别|莫|甭|覅|勿要?|唔好|唔使)(?:再|给我|[帮让]我|想|要)*(?:听|放|来|有|播放?)?$/u;
/** Behind it: "not too loud", "don't let it stop", "without it I can't sleep". */
const IS_WANTED = /^(?:太|那么|这么|[停断关没大小响轻]|[以之]外|[^,]{0,4}(?:睡不|就))/u;
/** "海浪声音覅放，放个鸟叫的" */
const DENIED_BEHIND =
  /^(?:的|声音?|那个|就|[,，\s])*(?:不要|别|莫|甭|覅|勿要?|唔好|唔要)(?:再?[放听来播]放?)?了?(?:$|[,，。\s])/u;
const isDenied = ({ places }: Mention, { text }: SaidOfSound): boolean =>
  places.every(
    (at) =>
      (DENIES.test(text.slice(0, at)) && !IS_WANTED.test(text.slice(at + 1))) || DENIED_BEHIND.test(text.slice(at + 1)),
  );

/** Many call whatever plays a song, or white noise. */
const standsForAll = ({ kind, isHeard, sound }: Mention): boolean =>
  kind === "music" || (!isHeard && sound.words.startsWith("白噪"));

/** The likeliest part of each named sound. One that is denied never begins, and ends unless the deeds say what becomes of it. */
function likelyParts({ parts, said }: Decided, deeds: readonly Likely<Deed>[]): Named[] {
  const isDecided = deeds.some(({ is, share }) => OF_SOUND.includes(is) && share > HALF);
  return parts.flatMap(({ mention, shares }) => {
    const best = likeliest(Object.entries(shares).map(([part, share]) => ({ is: part as Part, share })));
    if (!best || !isDenied(mention, said)) return best ? { ...best, mention } : [];
    if (best.is === "remove" && isDecided) return { ...best, mention };
    const isHeard = mention.isHeard || (said.isOn && standsForAll(mention));
    return isHeard && !isDecided ? { is: "remove", share: 1, mention } : [];
  });
}

/** A thunderstorm brings its rain. */
function withoutRainOfStorm(named: readonly Named[]): readonly Named[] {
  const rain = named.find(({ is, mention }) => mention.kind === "rain" && (is === "play" || is === "add"));
  const storm = named.find(({ is, mention }) => mention.kind === "thunder" && (is === "play" || is === "add"));
  if (!rain || !storm) return named;
  const is = rain.is === "play" ? rain.is : storm.is;
  return named.flatMap((one) => (one === rain ? [] : one === storm ? { ...one, is } : one));
}

/** The first sound that is to play does so, others join it, and what played before needs no taking out. */
function inOrder(all: readonly Named[]): SoundWish[] {
  const named = withoutRainOfStorm(all);
  const begins = named.find(({ is }) => is === "play" || is === "only");
  const others = named.filter((one) => one !== begins && !(begins && one.is === "remove"));
  return [
    ...(begins ? [{ do: begins.is, sound: begins.mention.sound }] : []),
    ...others.map(
      ({ is, mention }): SoundWish =>
        is === "remove" && standsForAll(mention) ? { do: "stop" } : { do: begins ? "add" : is, sound: mention.sound },
    ),
  ];
}

const ASKS_LIST = /有(?:没有|哪|什么|啥|数|几)/;
/** "Turn it back" may be said of the loudness, unless it names what played. */
const TURNS_BACK = /^(?!.*(?:[♪♫首段]|[那这]个|刚才|上一)).*(?:调回|音量)/u;
const ASKS_FIRST = /[头第][一数]?[个首段种]|最(?:开始|早|初|先)/;

function wishFor(deed: Deed, said: SaidOfSound): SoundWish {
  const { text, minutes, isForLonger, level, mentions } = said;
  const sound = mentions.at(-1)?.sound;
  // "Next door is the loudest of all, softer please" tells no loudness of its own.
  const isTold = (deed === "softer" && level !== 1) || (deed === "louder" && level !== SOFTEST);
  if (isTold && level !== null) return { do: "loudness", level };
  if (deed === "timer") return { do: deed, minutes, ...(isForLonger && { isMore: true }) };
  if (deed === "allNight") return { do: "timer", minutes: 0 };
  if (deed === "back") {
    const isFirst = ASKS_FIRST.test(text) && { isFirst: true as const };
    return { do: deed, ...isFirst, ...(TURNS_BACK.test(text) && { orLoudness: true }), ...(sound && { sound }) };
  }
  // "Go on" may be said to the talk as well: whoever knows the talk decides.
  if (deed === "keep" && /继续|接着/.test(text)) return { do: "goOn" };
  if (deed !== "tell") return { do: deed } as SoundWish;
  if (ASKS_LIST.test(text)) return { do: "list", ...(sound && { sound }) };
  return { do: "tell", ...(/刚|之前/.test(text) && { isBefore: true }), ...(sound && { sound }) };
}

/** "I've turned the air conditioner off": a thing that only sounds like what plays, and isn't what plays, is the one that ends. */
const endsThing = (done: readonly Likely<Deed>[], { mentions }: SaidOfSound): boolean =>
  done.some(({ is }) => OFF.includes(is)) &&
  mentions.length > 0 &&
  mentions.every(({ sound, isHeard }) => !isHeard && standsInFor(sound) !== null);

interface Read {
  /** How likely it is that all this is said to the sound. */
  isForSound: number;
  wishes: SoundWish[];
  /** The least sure of the decisions. */
  sureness: number;
}

/** What a message wants of the sound. */
export function readSoundWishes(message: string, hearing: Hearing, now?: Date): Read {
  const decided = decide(message, hearing, now);
  const deeds = likelyDeeds(decided);
  const isTurned = deeds.some(({ is, share }) => (is === "softer" || is === "louder") && share > HALF);
  const turned = isTurned ? findTurned(decided.said, hearing) : [];
  const sounds = likelyParts(decided, deeds).filter((one) => !turned.some(({ mention }) => mention === one.mention));
  let named = sounds.filter((one) => one.share > HALF);
  const mayBe = ({ is }: Likely<Deed>) => !named.length || !OF_SOUND.includes(is);
  let others = withoutOpposites(deeds.filter((one) => one.share > HALF)).filter(mayBe);
  if (!named.length && !others.length) {
    const [sound, deed] = [likeliest(sounds), likeliest(deeds)];
    if (sound && sound.share > (deed?.share ?? 0)) named = [sound];
    else if (deed) others = [deed];
  }
  // "Don't stop, and softer": that it goes on needs no word then.
  const isChanged = others.some(({ is }) => is !== "keep");
  const done = others.filter(
    ({ is }) => (is !== "keep" || !isChanged) && !(turned.length && (is === "softer" || is === "louder")),
  );
  // "Off with the rain", while the sea plays, too, leaves the sea.
  const { mentions, text } = decided.said;
  const [one] = mentions;
  const isOneOff = hearing.sounds.length > 1 && mentions.length === 1 && one?.isHeard && !/.,.|[都全]/u.test(text);
  const oneOff = isOneOff && !named.length && done.length === 1 && done[0]?.is === "stop" ? one : undefined;
  if (oneOff) named = [{ is: "remove", share: 1, mention: oneOff }];
  const isSure = (isMeant: boolean, share: number) => (isMeant ? share : 1 - share);
  return {
    isForSound: !named.length && endsThing(done, decided.said) ? 0 : decided.isForSound,
    wishes: [
      ...inOrder(named),
      ...turned.map(({ wish }) => wish),
      ...(oneOff ? [] : done).map(({ is }) => wishFor(is, decided.said)),
    ],
    sureness: Math.min(
      ...sounds.map((one) => isSure(named.includes(one), one.share)),
      ...deeds.filter(mayBe).map((one) => isSure(others.includes(one), one.share)),
    ),
  };
}
