import { type NamedSound, soundsNamedIn } from "./soundNames";

/** Dictation sets no commas: "the gulls drive me mad off with them" goes on to a wish after its "了". */
export const SEPARATORS =
  /[，,。！!？?；;、:：\s~～…]+|(?<!\d)\.|\.(?!\d)|然后|顺便|并且|而且|同时(?![来放加开])|还有|但是|可是|不过|(?<=.)再(?=[小大轻响低高调把换])|(?<=[^不除为]了[呀啊吧嘛]?)(?=我?(?:只[要想留]|光[要留]|把|换|来个))/;
type Deed = "remove" | "only" | "add" | "swap" | "play" | "dread";
export type Said = { do: Exclude<Deed, "swap">; sound: NamedSound };

/** What is said of sounds, by its words. Where two claim the same characters, the first has them. */
const DEEDS: readonly [Deed, RegExp][] = [
  [
    "remove",
    /(?:不要(?![这那]么|太)|[唔勿]要|唔好|别(?![的样处人墅关停动])|覅|甭|莫)(?:再|给我)*[放弹播整弄叫要]?|不(?:想|希望)[听要有]?|不需要|用不[着上到]|不用了|(?<!行)不行|不是[放要]?|(?<!有)没有|不带|(?<!过)[去拿撤删除抽摘弄剪砍移关停灭熄消剔收请赶][掉了咯喽脱咗走除开闭]|[弄整搞]没|[^换睡听忘声\s]掉|省了|取消|屏蔽|静音|[关停]一?下|不(?=打?雷)|[关停掐熄](?=[吗么吧了]|$)|掐[掉了]?|歇[歇着]?|消失|[删除]去|免了|闭嘴|(?:就|也|还是)算了/g,
  ],
  [
    "only",
    /[只光单就](?:保?留|要|剩|听|放|想听?)(?:下(?!雨))?|[光纯](?=[下落打刮])|保?留(?:[着到低起住咗]|下(?!雨))?|(?:别|不用)动|还要(?![半\d一二两三四五六七八九十])/g,
  ],
  ["swap", /换(?!回来|上)[成做到回为]?|[改变转切调][成做到为放听个回]/g],
  [
    "add",
    /多(?:一[点些]|[点个加来]点?)|再[放来][点个些几]|加(?![大强响高])[点个上入些]?|搭[一点个上]|混[点进入]?|配[上点个]|叠|添|融入?|[垫铺补衬]点?|掺|兑点|伴[着点]|也(?:打开|[放加开来响刮下]|想?要)|放进来?|带[点个上]|背景里?[放来有][点个]?|有(?=\S{1,5}就更?好)/g,
  ],
  /** Dread of a sound is reason enough to take it out. */
  ["dread", /怕|(?<!麻)烦|(?<!都)吓|讨厌|受不了|多余|不喜欢|闹心|心慌|吵死/g],
  [
    "play",
    /(?<![回起出过进下])来一?[点个段首]?|[要说]的是|^是(?!否|不是)|^听(?![不得着到见起腻伤够了烦])|还是|换(?:回来|上)|有没有|有冇|有(?:吗|没有?)$|试[试下]|喜欢|放(?!着)|播|想听|要|给我|上点|整|弄/g,
  ],
];
/** Words that say no more than that somebody wants what follows. */
const ASKS_ONLY = /^(?:给我|要|来|整|弄|有没有|有冇)$/;
/** "The rain, please": the same word asks where nothing follows it. */
const ENDS_CLAUSE = /^[吧嘛呗啊了]*$/;
export const REMOVES_IT =
  /^(?:请|给我|帮我|[把将拿][它伊佢]|把那个|能不能|可以|能|单独|里[面头]的?|那[个层])*(?:不要|唔好|屏蔽|静音|[去关拿撤删除弄剔抽消请赶][掉了走脱除开]|[弄整搞]没|掐[掉了])/;
/** Whatever plays is "the song" to many. */
const WHATEVER_PLAYS = /^(?:歌曲?|[一两]首|[轻纯]?音乐|乐曲|曲[子儿]?|唱|旋律)$/;

export const specificSounds = (text: string): NamedSound[] =>
  soundsNamedIn(text).filter(({ words }) => !WHATEVER_PLAYS.test(words));

/** "The thunder in the rain" is the thunder. */
const isAroundNext = (clause: string, end: number): boolean => /^(?:[里中]|当中)/.test(clause.slice(end));

/** The sounds that "it" means after a clause. */
export const soundsSpokenOf = (clause: string): NamedSound[] =>
  specificSounds(clause).filter(
    ({ at, words }, index, all) => index === all.length - 1 || !isAroundNext(clause, at + words.length),
  );

interface Word {
  at: number;
  end: number;
  deed?: Deed;
  sound?: NamedSound;
}

/** "Play the fire as well", "put the wind in there". */
const JOINS = /进[去来]|一[起同块]|同时/;
/** A thunderstorm brings its rain. */
const isThunder = ({ heard }: NamedSound): boolean => heard === "thunder";
const OR = /或|要么/;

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
      const next = all[index + 1];
      // "The hissing wind" is the wind; "take it off for me" is the taking off.
      if (!deed)
        return (
          !(isAroundNext(clause, end) && all.slice(index + 1).some(({ sound }) => sound)) &&
          !(next?.sound && clause.slice(end, next.at) === "的")
        );
      const isHelper = deed === "play" && ASKS_ONLY.test(clause.slice(at, end)) && !ENDS_CLAUSE.test(clause.slice(end));
      return !isHelper || (next?.sound !== undefined && (!all[index + 2]?.deed || all[index + 3]?.sound !== undefined));
    });
}

const AND = /[和跟与同及加、]|还有|也/;

/** "Water dripping from the eaves" is one sound, which is surest where the rank is lowest; "rain and wind" are two. */
function oneForEach(clause: string, sounds: readonly NamedSound[]): NamedSound[] {
  const kept: NamedSound[] = [];
  for (const sound of sounds) {
    const last = kept.at(-1);
    const [one, next] = last && last.at < sound.at ? [last, sound] : [sound, last];
    const isSame =
      one && next && !one.words.endsWith("声") && !AND.test(clause.slice(one.at + one.words.length, next.at));
    if (!last || !isSame) kept.push(sound);
    else if (sound.rank < last.rank) kept[kept.length - 1] = sound;
  }
  return kept;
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
    const sounds = oneForEach(
      clause,
      (end < 0 ? side : side.slice(0, end)).flatMap(({ sound }) => sound ?? []),
    );
    if (deed !== "swap" && deed !== "play") return sounds.map((sound) => ({ do: deed, sound }));
    const [first, ...others] = sounds.filter(({ heard }) => heard !== "rain" || !sounds.some(isThunder));
    if (!first) return [];
    const beside = OR.test(clause) ? [] : others.filter(({ heard }) => heard !== first.heard);
    return [
      { do: deed === "play" && JOINS.test(clause) ? "add" : "play", sound: first },
      ...beside.map((sound): Said => ({ do: "add", sound })),
    ];
  });
}
