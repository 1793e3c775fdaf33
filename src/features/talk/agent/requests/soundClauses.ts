import { type NamedSound, soundsNamedIn } from "./soundNames";

export const SEPARATORS =
  /[，,。！!？?；;、:：\s~～…]+|(?<!\d)\.|\.(?!\d)|然后|顺便|并且|而且|同时|还有|(?<=.)再(?=[小大轻响低高调把换])/;
type Deed = "remove" | "only" | "add" | "swap" | "play" | "dread";
export type Said = { do: Exclude<Deed, "swap">; sound: NamedSound };

/** What is said of sounds, by its words. Where two claim the same characters, the first has them. */
const DEEDS: readonly [Deed, RegExp][] = [
  [
    "remove",
    /(?:不要(?![这那]么|太)|[唔勿]要|唔好|别(?![的样处人墅])|覅|甭|莫)(?:再|给我)*[放弹播]?|不想听?|不是|(?<!有)没有|不带|[去拿撤删除抽摘弄剪砍移关停灭熄消剔][掉了咯喽脱咗走除开]|取消|屏蔽|静音|[关停]一?下|不(?=打?雷)|[关停掐熄](?=[吗么吧了]|$)|掐[掉了]?|收了|免了|闭嘴/g,
  ],
  ["only", /[只光单就](?:保?留|要|剩|听|放|想听?)下?|保?留[着到下低起住咗]?|还要/g],
  ["swap", /换[成做到回为]?|[改变转切][成做到为放听]/g],
  ["add", /加[点个上入些]?|再来[点个些]|混[点进入]?|配[上点个]|叠|添|垫|掺|兑点|伴着|也[放加开来]|放进来?/g],
  /** Dread of a sound is reason enough to take it out. */
  ["dread", /[怕吓烦]+|讨厌|受不了|多余|闹心|心慌|吵死/g],
  ["play", /来[点个段首]?|要的是|还是|放|播|想听|要|给我|上点|整|弄/g],
];
/** Words that say no more than that somebody wants what follows. */
const ASKS_ONLY = /^(?:给我|要|来|整|弄)$/;
export const REMOVES_IT =
  /^(?:请|给我|帮我|把它|把那个|能不能|可以|能|单独|里[面头]的?|那[个层])*(?:不要|屏蔽|静音|[去关拿撤删弄剔][掉了走]|掐[掉了])/;
/** Whatever plays is "the song" to many. */
const WHATEVER_PLAYS = /^(?:歌曲?|[一两]首|音乐|轻音乐|乐曲|曲[子儿]?|唱|旋律)$/;

export const specificSounds = (text: string): NamedSound[] =>
  soundsNamedIn(text).filter(({ words }) => !WHATEVER_PLAYS.test(words));

interface Word {
  at: number;
  end: number;
  deed?: Deed;
  sound?: NamedSound;
}

/** The sounds of a clause, and what is to be done, in their order. */
function wordsOf(clause: string): Word[] {
  const found = specificSounds(clause).map(
    (sound): Word => ({ at: sound.at, end: sound.at + sound.words.length, sound }),
  );
  for (const [deed, words] of DEEDS) {
    for (const { 0: said, index: at } of clause.matchAll(words)) {
      const end = at + said.length;
      if (!found.some((other) => at < other.end && other.at < end)) found.push({ at, end, deed });
    }
  }
  return found
    .toSorted((one, other) => one.at - other.at)
    .filter(({ at, end, deed }, index, all) => {
      // "The thunder in the rain" is the thunder; "take it off for me" is the taking off.
      if (!deed) return !/^[里中当]/.test(clause.slice(end));
      const isHelper = deed === "play" && ASKS_ONLY.test(clause.slice(at, end));
      return !isHelper || (all[index + 1]?.sound !== undefined && all[index + 2]?.deed === undefined);
    });
}

/**
 * What a clause says of its sounds. A deed stands before them ("去掉雷留着雨") or behind ("雷去掉雨留着"); where the clause has
 * sounds at both ends, the last deed is said of the last ones ("雨声不要雷"). "换" looks ahead: "雨声听腻了换一个" names nothing new.
 */
export function readClause(clause: string): Said[] {
  const words = wordsOf(clause);
  const lastDeed = words.findLastIndex(({ deed }) => deed);
  const isBefore = words[0]?.deed !== undefined;
  return words.flatMap(({ deed }, index): Said[] => {
    if (!deed) return [];
    const looksAhead = isBefore || deed === "swap" || (index === lastDeed && index < words.length - 1);
    const side = looksAhead ? words.slice(index + 1) : words.slice(0, index).reverse();
    const end = side.findIndex((word) => word.deed);
    const sounds = (end < 0 ? side : side.slice(0, end)).flatMap(({ sound }) => sound ?? []);
    return sounds.map((sound) => ({ do: deed === "swap" ? "play" : deed, sound }));
  });
}
