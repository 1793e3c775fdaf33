import { clausesOf, plainText } from "@/core/plainText";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { isMixOn } from "@/features/sound/sound";
import type { SoundItem } from "../agentTypes";
import { readNumber } from "../requests/numbers";
import { bare, goesOnWith, whole } from "../requests/phrases";
import { ASKS, hearSound, SURE } from "./hearSound";
import { AS_IT_IS, requestForScene, sayPlainly } from "./plainWishes";
import { soundsNamedIn } from "./soundNames";
import { whatPlays } from "./whatPlays";

const LEAD = "(?:[那就放听要来点选试换给帮我想把有带]|还是|不好听)*";
const END = "(?:[吧呗啊呀嘛好行]|[好行]了|就行|可以|听听|看看)*";
/** "The third one". */
const PLACE = whole(`${LEAD}(?:第?(?<number>[一二两三四五1-5])|最后一?)[个段首种条]${END}`);
const ANY = whole("(?:都|哪个都|你|随便|随你|听你的|无所谓)+(?:行|可以|好|挑|选|定|放|来)*(?:一?[个段])?吧?");
const OTHERS = whole(
  "再?换一?[批组拨波]",
  "还?有(?:没有)?(?:别的|其他的?)(?:吗|没有?)?",
  "(?:[这那]?[些几]个?|全|哪个)?都(?:不好听|不喜欢|不行|不要|不想听|难听)",
);

/** "That will do": later in the night it means that he has heard enough. */
const IS_GOOD = whole("(?:谢谢|好|嗯|对|那|就)*(?:可以|行|好|够|差不多|合适)了(?:晚安)?");

/** "I don't like it", said of what has just begun. */
const NOT_THIS = whole("我?(?:不喜欢|不好|不行|不爱听|不是这[个种样]|不要这[个种样])(?:的|了)*");

/** The sounds that were offered last: "the second one" may be said once the first has played. */
const offered = createScopedValue<readonly SoundItem[]>([]);

/** The sound that a message picks from those on a card: "the third one", "any", or one by its name. */
function pickFrom(items: readonly SoundItem[], words: string, isNew: boolean): SoundItem | undefined {
  const place = PLACE.exec(words);
  if (place) return items.at(readNumber(place.groups?.number ?? "0") - 1);
  return isNew && ANY.test(words) ? items[0] : items.find(({ name }) => words.includes(name));
}

/** Whether a message names a sound, or what one does with sounds. */
const MATTER = {
  test: (message: string): boolean =>
    soundsNamedIn(plainText(message)).length > 0 || /声音|定时|[放听响]/.test(message),
};

/** What goes on from sounds that were offered, started or changed. */
export const soundGoesOn = goesOnWith(MATTER, (message, last) => {
  const { payload, asked, isLatest = false } = last;
  const shown = payload?.kind === "sounds" && !payload.autoPlayId ? payload.items : [];
  if (shown.length || !offered.get().some((item) => requestForScene(item) === asked)) offered.set(shown);
  const words = bare(message);
  const picked = pickFrom(offered.get(), words, isLatest && shown.length > 0);
  if (picked) return requestForScene(picked);
  if (isLatest && isMixOn() && IS_GOOD.test(words)) return AS_IT_IS;
  if (isLatest && isMixOn() && payload?.kind === "sounds" && NOT_THIS.test(words)) return "换个声音";
  if (OTHERS.test(words)) return "换一批助眠音";
  if (!isLatest || (hearSound(message)?.sureness ?? 0) >= SURE) return null;
  // Right after talk of a sound, bare words are about it: "go on", once it has ended. What isn't surely said to it is only asked about.
  const justBefore = { ...whatPlays(), state: isMixOn() ? "on" : "paused" } as const;
  const heard = hearSound(message, justBefore);
  // What else is said in the same breath isn't to be lost.
  const isAll = clausesOf(message).every((clause) => hearSound(clause, justBefore) !== null);
  return heard && isAll && heard.isForSound >= SURE && heard.sureness >= ASKS ? sayPlainly(heard.wishes) || null : null;
});
