import { clausesOf } from "@/core/plainText";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { isMixOn } from "@/features/sound/sound";
import { getSoundScene } from "@/features/sound/sound/soundScenes";
import type { SoundItem } from "../agentTypes";
import { goesOnWith, whole } from "../requests/phrases";
import { ASKS, hearSound, SURE, whatPlays } from "./hearSound";
import { requestForScene, sayPlainly } from "./plainWishes";
import { holdsSound } from "./sceneSounds";
import { soundsNamedIn, standsInFor } from "./soundNames";
import { plainSoundText } from "./soundText";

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
export const soundGoesOn = goesOnWith(MATTER, (message, { payload, asked, isLatest = false }) => {
  const shown = payload?.kind === "sounds" && !payload.autoPlayId ? payload.items : [];
  if (shown.length || !offered.get().some((item) => requestForScene(item) === asked)) offered.set(shown);
  const picked = pickFrom(offered.get(), message, isLatest && shown.length > 0);
  if (picked) return requestForScene(picked);
  const { words, sound } = readPick(message);
  if (OTHERS.test(words)) return "换一批助眠音";
  if (shown.length > 1 && WITHOUT.test(words)) return `换一批助眠音，不要${sound?.words}`;
  if (!isLatest || (hearSound(message)?.sureness ?? 0) >= SURE) return null;
  // Right after talk of a sound, bare words are about it: "go on", once it has ended.
  const justBefore = { ...whatPlays(), state: isMixOn() ? "on" : "paused" } as const;
  const heard = hearSound(message, justBefore);
  // What else is said in the same breath isn't to be lost.
  const isAll = clausesOf(message).every((clause) => hearSound(clause, justBefore) !== null);
  return heard && isAll && heard.sureness >= ASKS ? sayPlainly(heard.wishes) || null : null;
});
