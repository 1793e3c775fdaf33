import { REMOVES_IT, readClause, type Said, SEPARATORS, specificSounds } from "./soundClauses";
import { readSoundEnd, readSoundLength, type SoundEnd } from "./soundEnd";
import { readLoudness } from "./soundLoudness";
import type { NamedSound } from "./soundNames";
import { plainSoundText } from "./soundText";

/** One thing that somebody wants of the sound that plays. */
export type SoundWish =
  | SoundEnd
  | { do: "softer" | "louder" | "another" | "pause" | "stop" | "goOn" }
  | { do: "play" | "add" | "only"; sound: NamedSound }
  /** `kept` is what the user wants to go on hearing. */
  | { do: "remove"; sound: NamedSound; kept?: NamedSound };

/** "Something softer": the kind of sound, not its loudness. */
const SUCH_AS = /\S{0,3}一?[点些]的/;

const SWAPS =
  /换|切[一个歌首下]|转[第下到]|下一[个首段曲]|第二[首个]|跳过|[转换]台|next|skip|(?:有没有|有冇|有没得|可有|来[个首点]|想听)\S*[点些样]的/i;
/** Asks for another sound without a word of changing: "I don't like this", "is there something warmer". */
const WANTS_OTHER =
  /别[的样]|另外|难听|[不唔]好听|不喜欢|不想听这|不[是要]这[个首]|这[个首]不[要行]|唔[钟鍾]意|再[来放]一[首个曲段]|上一[首个]|腻|重复|循环|[遍次]了|像|没意思|单调|无聊|不得劲|瘆|吓人|恐怖|阴森|(?:有没有|有冇|有没得|来[个首点]|要|想要|可有)\S*[点些]?的/;

/** "The sea, please". */
const BARE = /^(\S{1,4}?)(?:的|那个|声)*(?:吧|呗|也?行|好了?)$/;

const PAUSES = /暂停|先(?:停|别)|等[我一]?[下会]|[接打]个?电话/;
const STOPS = /[停关熄灭掐歇]|静音|安静|别[放响唱吵播念]|不听|闭嘴/;

/** "It sounds like a drill", "one without voices": tells of a sound, and names none that is to be played or taken out. */
const DESCRIBES = /像|似的|一样|(?:换|来|要|有没有|有冇)\S*(?:没有?|不带|冇)\S+的/;

/** What a message says of single sounds: "off with the thunder", "only the rain". */
function saidOfSounds(text: string, ends: boolean): Said[] {
  let spokenOf: NamedSound[] = [];
  return text.split(SEPARATORS).flatMap((clause): Said[] => {
    const before = spokenOf;
    const sounds = specificSounds(clause.split(/像|跟/)[0] ?? "");
    if (sounds.length) spokenOf = sounds;
    if (DESCRIBES.test(clause)) return [];
    // "This rain for half an hour", "the rain a bit softer": said of whatever plays.
    const isOfAll = ends && (/[停关熄灭歇]/.test(clause) || readSoundEnd(clause) !== null);
    const isLoudness = readLoudness(clause) !== null;
    const said = readClause(clause).filter(
      ({ do: deed }) => SWAPS.test(clause) || deed === "add" || !(isOfAll || (isLoudness && deed !== "remove")),
    );
    // "The gulls get on my nerves, off with them".
    if (!said.length && REMOVES_IT.test(clause)) return before.map((sound) => ({ do: "remove", sound }));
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
  if (!gone.length) return others;
  const kept = others.find((wish) => wish.do !== "add")?.sound;
  return [
    ...gone.map(({ sound }): SoundWish => ({ do: "remove", sound, ...(kept && { kept }) })),
    ...others.filter((wish) => wish.do === "add"),
  ];
}

const SOFTLY = /[小轻细]+(?:声|一?点)|轻轻|别再?[吵惊]/;

/** How a sound is to begin and end that is asked for: "softly", "for half an hour". */
export function readSoundManner(message: string): { isSoft: boolean; end: SoundEnd | null } {
  const text = plainSoundText(message);
  return { isSoft: SOFTLY.test(text), end: readSoundEnd(text) };
}

/** "Enough", in whatever words; "enough in half an hour" is something else. */
export function readSoundStop(message: string): SoundWish[] {
  const text = plainSoundText(message);
  return [readSoundEnd(text) ?? { do: PAUSES.test(text) ? "pause" : "stop" }];
}

/** What a message asks of the sound that plays; nothing when it can't be told for certain. */
export function readSoundWishes(message: string, now?: Date): SoundWish[] {
  const text = plainSoundText(message);
  const end = readSoundEnd(text, now);
  const said = saidOfSounds(text, end !== null);
  const namesOther = said.some(({ do: deed }) => deed !== "remove" && deed !== "dread");
  // "No more rain, another one": what goes needs no taking out.
  const isForAnother = !namesOther && SWAPS.test(text);
  const sounds = isForAnother
    ? [{ do: "another" } as const]
    : wishesForSounds(said, end !== null || readLoudness(text, true) !== null);
  const loudness = readLoudness(text.replace(SUCH_AS, ""), sounds.length > 0 || end !== null);
  const wishes = [...sounds, ...(loudness ? [{ do: loudness }] : []), ...(end ? [end] : [])];
  return wishes.length ? wishes : guessWish(text, now);
}

/** Words that say little by themselves, but enough where a change is asked for. */
function guessWish(text: string, now?: Date): SoundWish[] {
  const minutes = readSoundLength(text, now);
  if (minutes) return [{ do: "timer", minutes }];
  const [bare] = text.split(SEPARATORS).flatMap((clause) => specificSounds(clause.match(BARE)?.[1] ?? ""));
  if (bare) return [{ do: "play", sound: bare }];
  if (WANTS_OTHER.test(text)) return [{ do: "another" }];
  return STOPS.test(text) ? [{ do: PAUSES.test(text) ? "pause" : "stop" }] : [];
}
