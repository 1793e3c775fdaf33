import { specificSounds } from "./soundClauses";
import type { NamedSound } from "./soundNames";
import { plainSoundText } from "./soundText";

/** What is said in view of a sound that plays or has played: "the one before", "is it still on", "all night". */
export type SoundReference =
  /** The mix before this one, or the first of the night; `sound` tells which one is meant. */
  | { do: "back"; isFirst?: true; sound?: NamedSound }
  /** What has ended is to go on: "put the rain back on". */
  | { do: "again"; sound?: NamedSound }
  /** What plays, or did before, and when it ends. */
  | { do: "tell"; isBefore?: true; sound?: NamedSound }
  | { do: "timer"; minutes: 0 }
  /** "Don't turn the rain off", "don't change it". */
  | { do: "keep" }
  | { do: "goOn" }
  /** "How many kinds of rain have you got?" */
  | { do: "list"; sound?: NamedSound }
  /** "No sound tonight". */
  | { do: "silence" };

const SEPARATORS = /[，,。！!？?；;、:：\s~～…]+/;
/** Stands for each sound that a clause names. */
const SOUND = "♪";
const ANY = "(?:♪|声音?|音乐|它|这个|那个)";

export interface SoundClause {
  /** "把那个♪再放上" */
  words: string;
  sounds: readonly NamedSound[];
}

/** The clauses of a message, each sound in them as the same sign. */
export function soundClauses(message: string): SoundClause[] {
  return plainSoundText(message)
    .replace(/(?<!女|男|幼|婴)儿(?!时|歌|童|子|女)/g, "")
    .replace(/算了|不对/g, "$&，")
    .split(SEPARATORS)
    .filter(Boolean)
    .map((clause) => {
      const sounds = specificSounds(clause);
      const words = sounds.reduceRight(
        (text, { at, words: { length } }) => text.slice(0, at) + SOUND + text.slice(at + length),
        clause,
      );
      return { words: words.replace(/♪(?:的?叫?声音?|叫(?![什啥])|♪)+/g, SOUND), sounds };
    });
}

const whole = (...patterns: string[]) => new RegExp(`^(?:${patterns.join("|")})$`);
const LEAD = "(?:[那就我想要听放换请把给帮再来说的是你嗯]|还是|重新)*";
const END = "(?:[吧了呗啊呀嘛好行]|就行|可以吗|好[吗听]|再?[放来听]?一?[遍次下]|再[放来]|放上)*";
/** Whatever is denied here stays as it is: "don't turn the rain off", "the sea needn't stop". */
const KEPT = whole(
  `(?:你|先|可|千万|把|${ANY})*(?:别|不要|不用|不许|不能|甭|莫|覅|唔好)(?:再|先|给我|帮我|[把让]${ANY})*(?:[停关掐换]|[调关弄收][小低轻])(?:[掉了上啊呀吧哦哈]|${ANY})*`,
);
const PIECE = "(?:[个首段种批]|♪|声音|音乐|的|那|放|听)*";

const AGAIN = whole(
  `(?:把|那个|这个|刚[才刚]的?|给我|帮我)*♪(?:给我|再|重新|接着|继续)*(?:[放打播](?:上|开|起来)|开起来)${END}`,
  `(?:给我|帮我)*(?:再|重新|接着|继续)(?:给我|帮我)?[放播听]${PIECE}♪${END}`,
  `(?:给我|帮我)*(?:再|重新|接着|继续)+(?:给我|帮我)?[放打播](?:上|开|起来)${END}`,
  "再[来放听]一?[遍次]|再[放听]一?(?:下|会儿?)",
  `还是(?:放[点上着]|打?开着?)${END}`,
  `(?:接着|继续)[放播听](?:刚[才刚]|之前|原来)(?:的|那)[个段种]?(?:声音|音乐)?${END}`,
);
const GOES_ON = whole("(?:接着|继续)[放播听]着?[吧呗]?");
const BACK = whole(
  `${LEAD}回?到?(?:刚[才刚]|之前|原来|先前|昨[天晚]晚?上?(?=.*♪))(?=[的那放听♪])${PIECE}${END}`,
  `${LEAD}上一?[个首段种]${PIECE}${END}`,
  `(?:把?${ANY})?(?:给我)?再?[放换倒切]回[来去]${END}`,
);
const FIRST = whole(`${LEAD}回?(?:[头第]一[个首段种]|最(?:开始|早|初|先))${PIECE}${END}`);
/** Such words are said of anything that came in a row: only right after a sound they are about it. */
const NAMES_NOTHING = /^再放一(?:下|会儿?)$|^(?!.*(?:♪|[放换倒切听]回|回[来去到]|声|音乐|定时|[放听停关响])).*/;

/** Whether a message names a sound, or what one does with sounds. */
export const SOUND_MATTER = {
  test: (message: string): boolean => soundClauses(message).some(({ words }) => !NAMES_NOTHING.test(words)),
};

const TELL = whole(
  `${ANY}*(?:现在)?还在?[放响播开]着?呢?(?:吗|没有?)|${ANY}还在吗`,
  `${ANY}*(?:还有?|还[要剩能]|再|得)*(?:放|响|过)?(?:多久|多长时间|多少?分钟|几分钟)(?:才|就|会|自[己动]|后)*[关停](?:掉|了|啊|呢)*`,
  "还[剩有]?(?:多久|多长时间|多少?分钟|几分钟)(?:啊|呢)?",
  "(?:现在|这)(?:放的|听的)?是(?:什么|啥)(?:声音?|音乐|♪)(?:啊|呀|呢)?",
  "(?:怎么|咋)(?:又|就)?(?:没|停|不响|不放|断)(?:声音?|音)?了",
  `${ANY}*还(?:能|要|会)?[放响播](?:多久|多长时间|多少?分钟|几分钟)(?:啊|呢)?`,
  `(?:我|等我|要是|如果)*睡不?着了?(?:[以之]?后)?${ANY}*(?:自[己动]|还|会|就)*(?:停不停|关不关|[停关响放][吗么])`,
  `(?:刚[才刚]|现在|之前|这会)?(?:放|播|听)的(?:这个|那个)?(?:♪|声音)?(?:是|叫)(?:什么|啥|哪个)(?:声音?|名字?|音乐)?(?:啊|呀|来着)*`,
  `${ANY}(?:怎么|咋|为什么)(?:自[己动])?(?:又|就)?(?:停|关|没|断|不响|不放)了?`,
  `(?:刚[才刚]|现在)?(?:放的)?(?:那|这)[个段种]?♪叫(?:什么|啥)(?:名字?)?(?:啊|呀|来着)*`,
);

const MORNING = "(?:天[亮明]|明?早上?|(?:一整?|整)个?(?:[晚夜]上?|宿)|通宵)";
const ALL_NIGHT = whole(
  `${ANY}*(?:${MORNING}|半夜|夜里)(?:[以之]?前|里|都)*(?:别|不要?|甭|不用)再?[停关]掉?${END}`,
  `${ANY}*(?:给我|让它|一直|就)*[放播响开]着?(?:到|它)?${MORNING}${END}`,
  `${ANY}*(?:一直|循环)(?:[放播响开]着?放?)(?:别停|不要停)?${END}`,
  `${ANY}*(?:一整?|整)个?[晚夜]上?(?:都|一直|就)*[放播响开]着${END}`,
  `先?(?:不要|别|取消|不用)(?:再)?定时${END}`,
);

const LIST = whole(
  `(?:你|您|你们|这儿?|这里|都|还)*有(?:几种|哪几?[些种]|[什啥]么?样?的?)(?:样的|别的)?(?:♪|声音)(?:啊|呀|呢)*`,
);

const SILENCE = whole(
  "(?:今[晚天]|我|不是|都|跟你|说过?了?|过)*(?:不(?:想|要|用|需要)|别)再?[听放有开播]?(?:任何|什么)?(?:声音|音乐)[了吗]*",
);

/** Said beside a wish, and none itself. */
const ASIDE = whole(
  "(?:我|[他她]|宝宝|孩子|又|刚|都|要|先|去|直接)*(?:醒了?|起来了?|到家了?|回来了?|困了?|睡了?|睡觉了?|睡一觉|睡不着)",
  "(?:都|我)?[做讲听忙说喂]完奶?了|就这样[吧了]?|算了|不对",
  "(?:谢谢|多谢|麻烦)(?:你|您|姑娘|velmo|啊|了)*",
  "(?:嗯|对|好|行|算|唉)+的?[了吧]?",
  "(?:这个?|都|太)*(?:不好听|难听|不[是要行]|吵|闹腾?|不喜欢)(?:这个?|了)*",
  "(?:就|还是)?[听放要]?这个(?:就|挺)?[好行吧]*",
  // "As for the sound": what is said in the same breath is about it.
  "声音",
);

export const isAside = (words: string): boolean => ASIDE.test(words) || KEPT.test(words);

const isKept = (clause: string): boolean => soundClauses(clause).some(({ words }) => KEPT.test(words));

/** What a message says beside "don't turn it off"; null when it doesn't say so. */
export function besideKept(message: string): string | null {
  const clauses = message.split(SEPARATORS).filter(Boolean);
  const others = clauses.filter((clause) => !isKept(clause));
  return others.length < clauses.length ? others.join("，") : null;
}

/** "It's raining", "the rain has stopped": told of the weather. */
const TELLS =
  /^(?!♪$)(?:后来|那天|外面|今晚|现在|我|又|还|在|好像|真|好|开始|怕)*♪(?:好|真|又|都|也)*[停大小来到开]?(?:了|着呢?|啊)?$/;

export const tellsOfWeather = (words: string): boolean => TELLS.test(words);

export interface FoundReference {
  wish: SoundReference;
  /** "The first one": of what, only the last answer tells. */
  namesNothing: boolean;
}

function readClause({ words, sounds: [sound] }: SoundClause): SoundReference | null {
  if (tellsOfWeather(words)) return null;
  if (SILENCE.test(words)) return { do: "silence" };
  if (TELL.test(words))
    return { do: "tell", ...(/^(?:刚|之前)/.test(words) && { isBefore: true, ...(sound && { sound }) }) };
  if (LIST.test(words)) return { do: "list", ...(sound && { sound }) };
  if (ALL_NIGHT.test(words)) return { do: "timer", minutes: 0 };
  if (GOES_ON.test(words)) return { do: "goOn" };
  if (AGAIN.test(words)) return { do: "again", ...(sound && { sound }) };
  const isFirst = FIRST.test(words);
  return isFirst || BACK.test(words) ? { do: "back", ...(isFirst && { isFirst }), ...(sound && { sound }) } : null;
}

/** Makes words speak of the sound that speak of it only because it was just talked of. */
export const aboutSound = (words: string): string => `声音，${words}`;
/** Whoever says more than this about a sound asks for something in full. */
const LONGEST = 40;
const isTopic = ({ words }: SoundClause): boolean => words === "声音";

/** What a message refers to that says nothing else; null for all other words. */
export function readSoundReference(message: string): FoundReference | null {
  if (message.length > LONGEST) return null;
  const all = soundClauses(message);
  const clauses = all.filter(({ words }) => !isAside(words));
  const kept = clauses.length ? undefined : all.find(({ words }) => KEPT.test(words));
  const read: (SoundReference | null)[] = kept ? [{ do: "keep" }] : clauses.map(readClause);
  const [first] = read;
  if (!first || !read.every((wish) => wish?.do === first.do)) return null;
  const wish = Object.assign({}, ...read) as SoundReference;
  return {
    wish,
    namesNothing: !all.some(isTopic) && (kept ? [kept] : clauses).every(({ words }) => NAMES_NOTHING.test(words)),
  };
}

/** All that one says to a sound. What is left of a message without these words is about something else. */
const OF_SOUND = new RegExp(
  [
    "[一二两三四五六七八九十半\\d]+个?半?(?:分钟?|小时|钟头?|点半?|刻钟?)",
    "(?:能不能|有没有|还是|声音?|音[量乐]|定时|自[己动]|[以之]?后|刚[才刚]|之前|原来|现在|今晚|明早|第一次|那批)",
    "(?:一[起块同]|同时|单独|继续|接着|重新|可以|柔和|其他|[里中]面?|睡一觉|一?点|多余)",
    "(?:[去拿撤]掉|去[了吧]|关[小掉上]|打开|(?:不喜欢|讨厌)(?!我)|吓人|单调|刺耳|听腻|受不了|太|有点)",
    "[♪把那这个种段首的了吧吗呢啊呀嘛呗给我帮你再就也都和跟与请想要是有没不别甭它些得行好]",
    "[只放播听换来加开关停留收调改成到上下进着回起响用远近大小轻低高吵]",
  ].join("|"),
  "g",
);
const NAMES_SOUND = /[♪声音停关放播]|改[成到]?[^\d]{0,3}\d*(?:分钟?|小时|钟头)/;
/** Whether a message names a sound, or speaks of sound, and of nothing beside it. */
export function isOnlyOfSound(message: string): boolean {
  const all = soundClauses(message);
  const clauses = all.filter(({ words }) => !isAside(words));
  return (
    clauses.length > 0 &&
    all.some((clause) => isTopic(clause) || (clause.words !== SOUND && NAMES_SOUND.test(clause.words))) &&
    clauses.every(({ words }) => !TELLS.test(words) && !words.replace(OF_SOUND, ""))
  );
}

const has = (message: string, pattern: RegExp): boolean =>
  soundClauses(message).some(({ words }) => pattern.test(words));

/** "Not this rain": another one is wanted, and a softer one where this is too loud. */
export function dislikedKind(message: string): NamedSound | null {
  const clauses = soundClauses(message);
  const [kind] = clauses.find(({ words }) => /^(?:不要|不想听|不喜欢|别放)这[个种段]♪了?$/.test(words))?.sounds ?? [];
  // "Not these birds, the water": something else is wanted.
  return kind && clauses.every(({ sounds }) => sounds.every(({ heard }) => heard === kind.heard)) ? kind : null;
}

/** "Another rain", "a smaller rain": one of the same kind. */
export const asksForOther = (message: string): boolean =>
  has(message, /(?:换|来|要|放|有没有|还有)[^♪]*(?:别的|其他|另外|不一样|[小轻细]|柔和)[^♪声]*♪/) ||
  dislikedKind(message) !== null;

/** "Is there a softer one": of sounds, not of loudness. */
export const isForSofter = (message: string): boolean =>
  has(message, /(?:换|来|要|放|有没有|有)[^♪]*(?:柔和|轻柔|温柔|[小轻细]一?点的|[小细](?=♪))/) ||
  (dislikedKind(message) !== null && /[吵响闹大]/.test(message));

const SOFTLY = /安静|[轻柔细]|小声|别吵/;

/** "Without insects", "not the sea": what the sound that is asked for mustn't have in it. Nothing soft has thunder. */
export const unwantedSounds = (message: string): NamedSound[] =>
  soundClauses(SOFTLY.test(message) ? `${message}，不要雷声` : message).flatMap(({ words, sounds }) =>
    [...words.matchAll(/♪/g)].flatMap(({ index }, place) =>
      /(?:没有?|不带|不要|别|不想听|去掉|不喜欢)\S?$/.test(words.slice(0, index)) ? (sounds[place] ?? []) : [],
    ),
  );
