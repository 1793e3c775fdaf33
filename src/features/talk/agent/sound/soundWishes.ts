import { type Decided, decide } from "./learnt/decideSound";
import type { Deed, Part } from "./learnt/soundLabels";
import type { Hearing, Mention, SaidOfSound } from "./learnt/soundPieces";
import { SOFTEST } from "./soundLevel";
import type { SoundWish } from "./soundWish";

interface Likely<T> {
  is: T;
  share: number;
}
const likeliest = <T extends { share: number }>(all: readonly T[]): T | undefined =>
  all.reduce<T | undefined>((best, one) => (best && best.share >= one.share ? best : one), undefined);

const HALF = 0.5;
/** How likely a deed must be to be done: some come beside other things, "the sea, and softly". */
const LIKELY = 0.4;

const OFF: readonly Deed[] = ["pause", "stop", "silence"];
/** Of each row one holds at most. */
const EITHER: readonly (readonly Deed[])[] = [
  ["any", "another", "goOn", "back", "keep", ...OFF],
  ["tell"],
  ["softer", "louder"],
  ["timer", "untilAsleep", "allNight"],
];
/** What goes without saying where a certain sound is named. */
const OF_SOUND = EITHER.slice(0, 2).flat();
const LATER: readonly Deed[] = ["timer", "untilAsleep"];

/** The likeliest deed of each row. Whichever way the sound is to end, it is as sure that it is to. */
function likelyDeeds({ said, deeds }: Decided): Likely<Deed>[] {
  const ends = Math.min(
    1,
    OFF.reduce((sum, deed) => sum + deeds[deed], 0),
  );
  return EITHER.flatMap((row) => {
    const best = likeliest(row.map((is) => ({ is, share: is === "timer" && !said.minutes ? 0 : deeds[is] })));
    return best ? [OFF.includes(best.is) ? { ...best, share: ends } : best] : [];
  });
}

const ASKS_LIST = /有(?:数|哪|什么|啥)[几种些样]?/;
const ASKS_WHICH = /有(?:什么|啥|哪|没有)|声音?.{0,3}(?:助眠|好[睡听])/;
const OF_EARLIER = /刚|之前|[昨前上]|停/;
const FOR_ONE = /[放来整弄听]一?[个段点些]|随便|[给帮]我|都[行可好]/;

/** In silence, who asks what there is to sleep by is after a sound: he gets to see some, or hears one if he asks for it. */
const asksWhichThereIs = ({ text, isOn, mentions }: SaidOfSound): boolean =>
  !isOn && !mentions.length && ASKS_WHICH.test(text) && !OF_EARLIER.test(text);

function withoutTwofold(deeds: readonly Likely<Deed>[], said: SaidOfSound): readonly Likely<Deed>[] {
  // "What's that noise?" wants none, and "whatever there is" needs no answer.
  const other = FOR_ONE.test(said.text) ? "tell" : "any";
  const isTwofold = !said.isOn && deeds.every(({ is, share }) => (is !== "any" && is !== "tell") || share > LIKELY);
  if (!asksWhichThereIs(said)) return isTwofold ? deeds.filter(({ is }) => is !== other) : deeds;
  const first = deeds.find(({ is }) => EITHER[0]?.includes(is));
  if (first && first.is !== "any" && first.share > HALF) return deeds;
  const isForOne = first !== undefined && (first.share > HALF || FOR_ONE.test(said.text));
  const others = deeds.filter((deed) => deed !== first && deed.is !== "tell");
  return [{ is: isForOne ? "any" : "tell", share: 1 }, ...others];
}

/** "Off in an hour" doesn't end it now, and "quiet for five minutes" does. */
function withoutOpposites(deeds: readonly Likely<Deed>[]): Likely<Deed>[] {
  const opposites = deeds.filter(({ is }) => OFF.includes(is) || LATER.includes(is));
  const one = likeliest(opposites);
  return deeds.filter((deed) => deed === one || !opposites.includes(deed));
}

type Named = Likely<Part> & { mention: Mention };

/** The likeliest part of each named sound. */
const likelyParts = ({ parts }: Decided): Named[] =>
  parts.flatMap(({ mention, shares }) => {
    const best = likeliest(Object.entries(shares).map(([part, share]) => ({ is: part as Part, share })));
    return best ? { ...best, mention } : [];
  });

/** "Off with the rain", while the sea plays beside it, ends no more than the rain. */
function withoutTheOne(named: readonly Named[], deeds: readonly Likely<Deed>[], said: SaidOfSound): readonly Named[] {
  const [one, ...others] = named;
  const off = deeds.find(({ is }) => OFF.includes(is));
  const isMeant = one?.mention.isHeard && one.share < HALF && !others.length && said.areSeveral;
  if (!isMeant || !off) return named;
  const share = Math.min(1, off.share + (one.is === "remove" ? one.share : 0));
  return share > HALF ? [{ ...one, is: "remove", share }] : named;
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
    // Many call whatever plays a song.
    ...others.map(
      ({ is, mention }): SoundWish =>
        is === "remove" && mention.kind === "music"
          ? { do: "stop" }
          : { do: begins ? "add" : is, sound: mention.sound },
    ),
  ];
}

const ASKS_FIRST = /[头第][一数]?[个首段种]|最(?:开始|早|初|先)/;

function wishFor(deed: Deed, said: SaidOfSound): SoundWish {
  const { text, minutes, isForLonger, level, mentions } = said;
  const sound = mentions.at(-1)?.sound;
  // "Next door is the loudest of all, softer please" tells no loudness of its own.
  const isTold = (deed === "softer" && level !== 1) || (deed === "louder" && level !== SOFTEST);
  if (isTold && level !== null) return { do: "loudness", level };
  if (deed === "timer") return { do: deed, minutes, ...(isForLonger && { isMore: true }) };
  if (deed === "allNight") return ALL_NIGHT;
  if (deed === "back") return { do: deed, ...(ASKS_FIRST.test(text) && { isFirst: true }), ...(sound && { sound }) };
  // "Go on" may be said to the talk as well: whoever knows the talk decides.
  if (deed === "keep" && /继续|接着/.test(text)) return { do: "goOn" };
  if (deed !== "tell") return { do: deed };
  if (ASKS_LIST.test(text) || asksWhichThereIs(said)) return { do: "list", ...(sound && { sound }) };
  return { do: "tell", ...(/刚|之前/.test(text) && { isBefore: true }), ...(sound && { sound }) };
}

interface Read {
  /** How likely it is that all this is said to the sound. */
  isForSound: number;
  wishes: SoundWish[];
  /** The least sure of the decisions. */
  sureness: number;
}

/** "Don't turn the rain off": to do what is denied would be the worst of all mistakes. "Couldn't you" denies nothing. */
const STAYS =
  /(?:先|你|可(?!不)|千万|能不能|可不可以)*(?:别|(?<![要用能])不[要用能]|不许|不准|(?<![关换])不(?=关(?![我你他她心注系])|换(?!个|成))|莫|甭|覅|唔好)(?:再|先|给我|帮我|[把让]\S{1,3}?)*(?:[停关掐熄灭换](?!个|成)|调[小低])[小低掉了上]*/g;

/** "Off, and I'm afraid", "if it's louder he cries": what would come of it nobody wants. */
const WARNS =
  /[一再]?(?:[关停换]|(?:声音?|音量)?[一再]?[大小响轻])[^，,。\s就]{0,3}[，,\s]?[^，,。\s就]{0,4}就(?:会|要|得|又|给|老|更)*(?:[醒哭闹怕慌烦吓炸]|害怕|心慌|难受|不舒服|头?[疼痛]|睡不|失眠|瞎想|胡思)[^，,。\s]*/g;

const ALL_NIGHT: SoundWish = { do: "timer", minutes: 0 };
const SURELY = 0.8;

/** What a message wants of the sound: whatever it denies stays as it is, and the rest is read. */
export function readSoundWishes(message: string, hearing: Hearing, now?: Date): Read {
  const whole = decide(message, hearing, now);
  const rest = message.replace(STAYS, "，").replace(WARNS, "，");
  if (rest === message || !hearing.isOn) return { isForSound: whole.isForSound, ...readDecided(whole) };
  const { isForSound, wishes, sureness } = readSoundWishes(rest, hearing, now);
  const isAllNight = whole.deeds.allNight > SURELY;
  return isForSound > HALF && sureness > HALF
    ? { isForSound: whole.isForSound, wishes, sureness }
    : { isForSound: whole.isForSound, wishes: [isAllNight ? ALL_NIGHT : { do: "keep" }], sureness: 1 };
}

function readDecided(decided: Decided): Omit<Read, "isForSound"> {
  const deeds = withoutTwofold(likelyDeeds(decided), decided.said);
  const sounds = withoutTheOne(likelyParts(decided), deeds, decided.said);
  let named = sounds.filter((one) => one.share > HALF);
  const mayBe = ({ is }: Likely<Deed>) => !named.length || !OF_SOUND.includes(is);
  let others = withoutOpposites(deeds.filter((one) => one.share > LIKELY)).filter(mayBe);
  if (!named.length && !others.length) {
    const [sound, deed] = [likeliest(sounds), likeliest(deeds)];
    if (sound && sound.share > (deed?.share ?? 0)) named = [sound];
    else if (deed) others = [deed];
  }
  const isSure = (isMeant: boolean, share: number) => (isMeant ? share : 1 - share);
  return {
    wishes: [...inOrder(named), ...others.map(({ is }) => wishFor(is, decided.said))],
    sureness: Math.min(
      ...sounds.map((one) => isSure(named.includes(one), one.share)),
      ...deeds.filter(mayBe).map((one) => isSure(others.includes(one), one.share)),
    ),
  };
}
