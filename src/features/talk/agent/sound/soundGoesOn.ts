import { clausesOf } from "@/core/plainText";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { isMixOn } from "@/features/sound/sound";
import { getSoundScene } from "@/features/sound/sound/soundScenes";
import type { LastAnswer, SoundItem } from "../agentTypes";
import { bare, goesOnWith, whole } from "../requests/phrases";
import { ASKS, hearSound, SURE } from "./hearSound";
import { ALL_NIGHT, AS_IT_IS, requestForScene, sayPlainly } from "./plainWishes";
import { holdsSound } from "./sceneSounds";
import { soundsNamedIn, standsInFor } from "./soundNames";
import { minutesLeft } from "./soundStart";
import { plainSoundText } from "./soundText";
import type { SoundWish } from "./soundWish";
import { whatPlays } from "./whatPlays";

const LEAD = "(?:[那就放听要来点选试换给帮我想把有带]|还是|不好听)*";
const END = "(?:[吧呗啊呀嘛好行]|[好行]了|就行|可以|听听|看看)*";
const PLACES: readonly [RegExp, place: number][] = (
  [
    ["(?:第?[一1]|头一)", 0],
    ["第?[二两2]", 1],
    ["第?[三3]", 2],
    ["第?[四4]", 3],
    ["第?[五5]", 4],
    ["最后一?", -1],
  ] as const
).map(([words, place]) => [whole(`${LEAD}(?:${words})[个段首种条号]${END}`), place]);
const ANY = whole("(?:都|哪个都|你|随便|随你|听你的|无所谓)+(?:行|可以|好|挑|选|定|放|来)*(?:一?[个段])?吧?");
const THIS_ONE = whole(`(?:${LEAD}[放听来]|就)(?:这个|它|那个)?${END}`);
/** Around the name of a sound that is picked from a card. */
const NAMED = whole(`${LEAD}♪(?:[那这]?[个段种]|的|有吗|有没有|呢)*${END}`);
const OTHERS = whole(
  "再?换一?[批组拨波]",
  "还?有(?:没有)?(?:别的|其他的?)(?:吗|没有?)?",
  "(?:[这那]?[些几]个?|全|哪个)?都(?:不好听|不喜欢|不行|不要|不想听|难听)",
);
const WITHOUT = whole("(?:换[个种批段])?(?:不要|别[放要]?|不想听|不喜欢|没有?|不带)♪\\S{0,2}的?");

/** "That will do": later in the night it means that he has heard enough. */
const IS_GOOD = whole("(?:谢谢|好|嗯|对|那|就)*(?:可以|行|好|够|差不多|合适)了(?:晚安)?");
const NOT_THIS = whole(
  "(?:我)?(?:不喜欢|不对|不好|不行|不爱听|不是这[个种样]|也不是这?[个种样]?|不要这[个种样])(?:的|了)*",
);
const STAYS_ON = whole("(?:[哎诶唉]|算了|还是|那)*(?:取消|(?:别|不|不要|不用)[关停收]了?)(?:一?直?放着)?");
const TELLS_END = /后[^，。]*(?:停|淡出)/;

/** What bare words mean that follow what was just done with the sound that plays; null for all others. */
function readReaction(message: string, { payload, asked, said = "" }: LastAnswer): string | null {
  const words = bare(message);
  if (IS_GOOD.test(words)) return AS_IT_IS;
  if (minutesLeft() && TELLS_END.test(said) && STAYS_ON.test(words)) return ALL_NIGHT;
  if (payload?.kind !== "sounds" || !payload.autoPlayId || !NOT_THIS.test(words)) return null;
  const [sound] = /[种样]/.test(words) ? soundsNamedIn(plainSoundText(asked)) : [];
  return sound ? `换个别的${sound.words}` : "换个声音";
}

const NOT_OFF = /(?:不是|没|谁|干[嘛吗]|怎么|咋|别|不要|[唔冇]).{0,6}[关停熄闭]|[说讲话]的?是/;
const TURNS: readonly SoundWish["do"][] = ["softer", "louder", "loudness"];

/** "Not off, I said softer": the sound that has just ended is wanted after all. It is heard as if it still played. */
function readNotOff(message: string, { payload }: LastAnswer): string | null {
  if (isMixOn() || payload?.kind !== "action" || !NOT_OFF.test(bare(message))) return null;
  const heard = hearSound(message, { state: "on", sceneIds: [] });
  const turns = heard?.wishes.filter((wish) => TURNS.includes(wish.do)) ?? [];
  return turns.length ? sayPlainly([{ do: "goOn" }, ...turns]) : null;
}

/** The sounds that were offered last: "the second one" may be said once the first has played. */
const offered = createScopedValue<readonly SoundItem[]>([]);

/** The words of a short message, the sound that it names as a sign. */
function readPick(message: string) {
  const words = clausesOf(plainSoundText(message)).join("");
  const [sound, ...others] = soundsNamedIn(words);
  const isOne = sound !== undefined && !others.length;
  return { sound, words: isOne ? words.replace(sound.words, "♪") : words };
}

/** The sound that a message picks from those on a card: "the third one", "the one with the sea", "any". */
function pickFrom(items: readonly SoundItem[], message: string, isNew: boolean): SoundItem | undefined {
  const { words, sound } = readPick(message);
  if (items.length === 1) return THIS_ONE.test(words) ? items[0] : undefined;
  const [, place] = PLACES.find(([said]) => said.test(words)) ?? [];
  if (place !== undefined) return items.at(place);
  if (ANY.test(words)) return isNew ? items[0] : undefined;
  if (!sound || !NAMED.test(words) || standsInFor(sound)) return undefined;
  const exact = items.find(({ id }) => id === sound.sceneId);
  // The name of a sound that isn't listed means that one, and nobody means a thunderstorm by "rain".
  if (exact || getSoundScene(sound.sceneId)?.name === sound.words) return exact;
  const isThunder = (id: string) => sound.heard !== "thunder" && holdsSound(id, "thunder");
  return items.find(({ id }) => holdsSound(id, sound.heard) && !isThunder(id));
}

/** Whether a message names a sound, or what one does with sounds. */
const MATTER = {
  test: (message: string): boolean =>
    soundsNamedIn(plainSoundText(message)).length > 0 || /声音|定时|[放听响]/.test(message),
};

/** What goes on from sounds that were offered, started or changed. */
export const soundGoesOn = goesOnWith(MATTER, (message, last) => {
  const { payload, asked, isLatest = false } = last;
  const shown = payload?.kind === "sounds" && !payload.autoPlayId ? payload.items : [];
  if (shown.length || !offered.get().some((item) => requestForScene(item) === asked)) offered.set(shown);
  const picked = pickFrom(offered.get(), message, isLatest && shown.length > 0);
  if (picked) return requestForScene(picked);
  const reaction = isLatest && isMixOn() ? readReaction(message, last) : null;
  if (reaction) return reaction;
  const { words, sound } = readPick(message);
  if (OTHERS.test(words)) return "换一批助眠音";
  if (shown.length > 1 && WITHOUT.test(words)) return `换一批助眠音，不要${sound?.words}`;
  if (!isLatest) return null;
  const wanted = readNotOff(message, last);
  if (wanted) return wanted;
  if ((hearSound(message)?.sureness ?? 0) >= SURE) return null;
  // Right after talk of a sound, bare words are about it: "go on", once it has ended. What isn't surely said to it is only asked about.
  const justBefore = { ...whatPlays(), state: isMixOn() ? "on" : "paused" } as const;
  const heard = hearSound(message, justBefore);
  // What else is said in the same breath isn't to be lost.
  const isAll = clausesOf(message).every((clause) => hearSound(clause, justBefore) !== null);
  return heard && isAll && heard.isForSound >= SURE && heard.sureness >= ASKS ? sayPlainly(heard.wishes) || null : null;
});
