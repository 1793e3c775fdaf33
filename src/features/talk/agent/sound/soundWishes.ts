import { type Decided, decide } from "./learnt/decideSound";
import { DEEDS, type Deed, type Part } from "./learnt/soundLabels";
import type { Hearing, Mention, SaidOfSound } from "./learnt/soundPieces";
import { SOFTEST } from "./soundLevel";
import { standsInFor } from "./soundNames";
import type { SoundWish } from "./soundWish";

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

/** Many call whatever plays a song, or white noise. */
const standsForAll = ({ kind, isHeard, sound }: Mention): boolean =>
  kind === "music" || (!isHeard && sound.words.startsWith("白噪"));

/** The likeliest part of each named sound. */
const likelyParts = ({ parts }: Decided): Named[] =>
  parts.flatMap(({ mention, shares }) => {
    const best = likeliest(Object.entries(shares).map(([part, share]) => ({ is: part as Part, share })));
    return best ? { ...best, mention } : [];
  });

/** The first sound that is to play does so, others join it, and what played before needs no taking out. */
function inOrder(named: readonly Named[]): SoundWish[] {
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
function wishFor(deed: Deed, { text, minutes, isForLonger, level, mentions }: SaidOfSound): SoundWish {
  const sound = mentions.at(-1)?.sound;
  const which = sound && { sound };
  // "Next door is the loudest of all, softer please" tells no loudness of its own.
  const isTold = (deed === "softer" && level !== 1) || (deed === "louder" && level !== SOFTEST);
  if (isTold && level !== null) return { do: "loudness", level };
  if (deed === "timer") return { do: deed, minutes, ...(isForLonger && { isMore: true }) };
  if (deed === "allNight") return { do: "timer", minutes: 0 };
  // "Go on" may be said to the talk as well: whoever knows the talk decides.
  if (deed === "keep" && /继续|接着/.test(text)) return { do: "goOn" };
  if (deed === "tell") return { do: ASKS_LIST.test(text) ? "list" : "tell", ...which };
  return deed === "back" ? { do: deed, ...which } : { do: deed };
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
export function readSoundWishes(message: string, hearing: Hearing): Read {
  const decided = decide(message, hearing);
  const { mentions, text } = decided.said;
  const deeds = likelyDeeds(decided);
  const sounds = likelyParts(decided);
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
  let done = others.filter(({ is }) => is !== "keep" || !isChanged);
  // "Off with the rain", while the sea plays, too, leaves the sea.
  const [one] = mentions;
  const isOneOff = hearing.sounds.length > 1 && mentions.length === 1 && one?.isHeard && !/.,.|[都全]/u.test(text);
  if (one && isOneOff && !named.length && done.length === 1 && done[0]?.is === "stop") {
    named = [{ is: "remove", share: 1, mention: one }];
    done = [];
  }
  const isSure = (isMeant: boolean, share: number) => (isMeant ? share : 1 - share);
  return {
    isForSound: !named.length && endsThing(done, decided.said) ? 0 : decided.isForSound,
    wishes: [...inOrder(named), ...done.map(({ is }) => wishFor(is, decided.said))],
    sureness: Math.min(
      ...sounds.map((one) => isSure(named.includes(one), one.share)),
      ...deeds.filter(mayBe).map((one) => isSure(others.includes(one), one.share)),
    ),
  };
}
