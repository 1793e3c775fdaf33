import { REMOVES_IT, readClause, type Said, SEPARATORS, soundsSpokenOf, specificSounds } from "./soundClauses";
import { readSoundEnd, readSoundLength, type SoundEnd, timerFor } from "./soundEnd";
import {
  besideKept,
  dislikedKind,
  isOnlyOfSound,
  readSoundReference,
  type SoundReference,
  soundClauses,
} from "./soundFollowUps";
import { readLoudness } from "./soundLoudness";
import { type NamedSound, standsInFor } from "./soundNames";
import { plainSoundText } from "./soundText";

/** One thing that somebody wants of the sound that plays. */
export type SoundWish =
  | SoundEnd
  | SoundReference
  | { do: "softer" | "louder" | "another" | "pause" | "stop" | "goOn" }
  | { do: "play" | "add" | "only"; sound: NamedSound }
  /** `kept` is what the user wants to go on hearing. */
  | { do: "remove"; sound: NamedSound; kept?: NamedSound };

/** "Something softer": the kind of sound, not its loudness. */
const SUCH_AS = /\S{0,3}一?[点些]的|轻[快松]/g;
/** "Let it fade": how a sound ends that ends by itself. */
const FADES = /(?:慢慢|渐渐|逐渐|越来越)\S{0,2}[小轻低弱]\S?/g;

const SWAPS =
  /换|切[一个歌首下]|转[第下到过]|下一?[个首段曲]|随机|第二[首个种啲]|挑一?[个首段]|跳过|来一?首|[转换]台|next|skip|(?:有没有|有冇|有没得|可有|来[个首点]|想听)\S*(?:[点些样]|更\S+)的|的来一?[个首段]|[易调][一两]?[首支只]|的替|[改切变调转](?:[成为到放]|[个首种])[^，。\s分时声量]*(?:的|那[个种首])|[改转]个$/i;
/** Asks for another sound without a word of changing: "I don't like this", "is there something warmer". */
const WANTS_OTHER =
  /别[的样]|其[他它]|另外|听[过伤够烦厌烂]|新的|舒缓|平缓|温暖|治愈|空灵|干净|越听越|反而|不催眠|好假|难听|[不唔毋]好听|不喜欢|不想听这|不[是要](?:现在)?这|不爱听|破[歌曲]|似的|跟\S+一样|太[催闷快慢长短悲丧假尖密]|这[个首]不[要行]|唔[钟鍾]意|再[来放]一[首个曲段]|上一[首个]|另一[首个]|下面一?[首个]|怪|[别莫]放这|腻|重复|循环|[遍次]了|像|没意思|别老|还有[啥什]|不来电|单调|无聊|不得劲|瘆|疙瘩|发毛|轻快|吓人|害怕|可怕|诡异|恐怖|阴森|(?:有没有|有冇|有没得|来[个首点]|要|想要|可有)\S*[点些]?的|[点些]的有|有\S*[点些]的/;

/** "The sea, please". */
const BARE = /^([^\s不]{1,4}?)(?:的|那个|声)*(?:吧|呗|也?行|好了?)$/;

const PAUSES = /暂停|停一下|停\S{0,3}秒|先(?:停|别)|等[我一]?[下会]|[接打]个?电话/;
const STOPS = /[停关熄灭掐歇]|静音|安静|别[放响唱吵播念]|不听|闭嘴/;

const GOES_ON = /(?:继续|接着)[放播听响]|别[停关]/;
/** "Off with that tapping in there", "stop after this one": no reason to stop everything. */
const STOPS_PART =
  /(?:[里中底][^，]{0,2}|^|把)[那这](?:个|一?层)(?!声音|音乐|[歌曲])[^，]{2,}[停关熄灭掐歇]|[听放播]完|等[我他她它]\S{2}|[之以]后|便|若/;
/** "It sounds like a drill": tells of a sound, and names none that is to be played or taken out. */
const COMPARES = /像|似的|一样/;
/** "It sounds like a tap so give me the sea": what is asked for after a comparison. */
const ASKED_AFTER = /^.*(?:像|似的|一样).*?(?=换|改[成放])/;
/** "Rain alone is dull": why something is to join it. */
const NOT_ENOUGH =
  /(?:[光单只]|就)(?:[是有下放听]|♪).*(?:没(?:那|啥|什么|意思|味|劲)|单调|冷清|不够|无聊|寂寞|[太有]点?[闷空静])/;
/** "Without voices": tells what the other sound is to be like. */
const LACKING = /(?<=(?:换|来|要|有没有|有冇)\S*)(?:(?<!有)[没冇]有?|不带)\S+?的/;

/** "The rain was fine, play that". */
const PLAYS_IT = /^(?:还是|就|给我)*[放换要来]回?(?:那个|它)[吧呗]*$/;

/** What a message says of single sounds: "off with the thunder", "only the rain". */
function saidOfSounds(text: string, ends: boolean): Said[] {
  let spokenOf: NamedSound[] = [];
  // "The sea, not this": what was asked for isn't what plays.
  let isAsked = false;
  return text.split(SEPARATORS).flatMap((whole): Said[] => {
    const clause = whole.replace(ASKED_AFTER, "");
    const before = spokenOf;
    const sounds = soundsSpokenOf(clause.split(/像|跟/)[0] ?? "");
    if (sounds.length) spokenOf = sounds;
    if (COMPARES.test(clause) || NOT_ENOUGH.test(clause)) return [];
    // "This rain for half an hour", "the rain a bit softer": said of whatever plays.
    const isOfAll = ends && (/[停关熄灭歇]/.test(clause) || readSoundEnd(clause) !== null);
    const isLoudness = readLoudness(clause) !== null;
    const said = readClause(clause.replace(LACKING, "")).filter(
      ({ do: deed }) => SWAPS.test(clause) || deed === "add" || !(isOfAll || (isLoudness && deed !== "remove")),
    );
    // "The gulls get on my nerves, off with them".
    if (!said.length && REMOVES_IT.test(clause) && !(isAsked && /这/.test(clause)))
      return before.map((sound) => ({ do: "remove", sound }));
    if (!said.length && PLAYS_IT.test(clause)) return before.slice(0, 1).map((sound) => ({ do: "play", sound }));
    isAsked = said.some(({ do: deed }) => deed === "play");
    return said;
  });
}

/**
 * "The rain stays, the thunder goes" is one wish, and so is "rain in place of the sea". Who is only afraid of a sound wants it
 * gone, unless he says what else would help.
 */
function wishesForSounds(said: readonly Said[], hasOtherWishes: boolean): SoundWish[] {
  const others = said.flatMap(({ do: deed, sound }, index) => {
    const isSaidAgain = said.findIndex((other) => other.do === deed && other.sound.name === sound.name) < index;
    return deed === "remove" || deed === "dread" || isSaidAgain ? [] : [{ do: deed, sound }];
  });
  const firm = said.filter(({ do: deed }) => deed === "remove");
  const removed = firm.length || hasOtherWishes ? firm : said.filter(({ do: deed }) => deed === "dread");
  const gone = removed.filter(
    ({ sound }, index) => removed.findIndex((other) => other.sound.name === sound.name) === index,
  );
  const firstOnly = others.findIndex((wish) => wish.do === "only");
  if (!gone.length) {
    // "Only the rain and the wind": the second one joins the first.
    return others.map((wish, index) => (wish.do === "only" && index > firstOnly ? { ...wish, do: "add" } : wish));
  }
  const kept = others.find((wish) => wish.do !== "add")?.sound;
  return [
    ...gone.map(({ sound }): SoundWish => ({ do: "remove", sound, ...(kept && { kept }) })),
    ...others.filter((wish) => wish.do === "add"),
  ];
}

/** "A softer rain" is another recording. */
const SOFT_KIND = /[小轻细]一?点的(?!声)/g;
const SOFTLY = /[小轻细]+(?:声|一?点)|轻轻|别再?[吵惊]/;

/** How a sound is to begin and end that is asked for: "softly", "for half an hour". */
export function readSoundManner(message: string): { isSoft: boolean; end: SoundEnd | null } {
  const text = plainSoundText(message);
  return { isSoft: SOFTLY.test(text.replace(SOFT_KIND, "")), end: readSoundEnd(text) };
}

/** "Enough", in whatever words; "enough in half an hour" is something else. */
export function readSoundStop(message: string): SoundWish[] {
  if (besideKept(message) !== null) return readSoundWishes(message);
  const text = plainSoundText(message);
  return [readSoundEnd(text) ?? { do: PAUSES.test(text) ? "pause" : "stop" }];
}

/** What a message asks of the sound that plays; nothing when it can't be told for certain. */
export function readSoundWishes(message: string, now?: Date): SoundWish[] {
  const reference = readSoundReference(message);
  if (reference) return [reference.wish];
  const others = besideKept(message);
  if (others !== null) {
    const wishes = wishesOfSoundAlone(others).filter((wish) => wish.do !== "only");
    return wishes.length ? wishes : [{ do: "keep" }];
  }
  const disliked = dislikedKind(message);
  if (disliked) return [{ do: "play", sound: disliked }];
  const text = plainSoundText(message);
  const end = readSoundEnd(text, now);
  const said = saidOfSounds(text, end !== null);
  const namesOther = said.some(({ do: deed }) => deed !== "remove" && deed !== "dread");
  // "No more rain, another one": what goes needs no taking out.
  const isForAnother = !namesOther && SWAPS.test(text);
  const sounds = isForAnother
    ? [{ do: "another" } as const]
    : wishesForSounds(said, end !== null || readLoudness(text, true) !== null);
  const loudness = readLoudness(
    text.replace(SUCH_AS, "").replace(end ? FADES : "", ""),
    sounds.length > 0 || end !== null,
  );
  const wishes = [...sounds, ...(loudness ? [{ do: loudness }] : []), ...(end ? [end] : [])];
  return wishes.length ? wishes : guessWish(text, now);
}

/** Words that say little by themselves, but enough where a change is asked for. */
function guessWish(text: string, now?: Date): SoundWish[] {
  const minutes = readSoundLength(text, now);
  if (minutes) return [timerFor(text, minutes)];
  const [bare] = text.split(SEPARATORS).flatMap((clause) => specificSounds(clause.match(BARE)?.[1] ?? ""));
  if (bare) return [{ do: "play", sound: bare }];
  if (WANTS_OTHER.test(text)) return [{ do: "another" }];
  if (GOES_ON.test(text)) return [{ do: "goOn" }];
  return STOPS.test(text) && !STOPS_PART.test(text) ? [{ do: PAUSES.test(text) ? "pause" : "stop" }] : [];
}

/** "Add some water" may be said of a soup. */
const MAY_BE_COOKING = /^(?:里面|再|给我|帮我)*[加来][点个上]水$/;

/**
 * What a message asks of the sound that says nothing but what one says to a sound. "I can't stop" and "I don't want to talk"
 * hold such words, too, and an air conditioner may be loud in the room.
 */
export function wishesOfSoundAlone(message: string): SoundWish[] {
  if (!isOnlyOfSound(message) || MAY_BE_COOKING.test(plainSoundText(message))) return [];
  const clauses = soundClauses(message);
  const sounds = clauses.flatMap((clause) => clause.sounds);
  const namesSound = sounds.length > 0 || clauses.some(({ words }) => /(?!^声音$)(?:声音|音乐)/.test(words));
  return readSoundWishes(message).filter((wish) => {
    if (wish.do === "stop" || wish.do === "pause") return namesSound;
    if (wish.do === "softer" || wish.do === "louder") return !sounds.some(standsInFor);
    return wish.do !== "remove" || wish.sound.heard !== null;
  });
}
