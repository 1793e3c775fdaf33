/**
 * Which words tell that something is meant. A `when` has groups parted by spaces, of which each must stand there with one of its words,
 * parted by "|": in his last message, or some of them in the one before it. `!…`: none of these may; `~…`: one of them in her last words.
 */
export interface When {
  words: readonly (readonly string[])[];
  never: readonly string[];
  hers: readonly (readonly string[])[];
}

/** Words for many: whoever it is, and the ways to ask. */
const SETS: Readonly<Record<string, string>> = {
  "@child":
    "孩子|娃|宝宝|闺女|女儿|儿子|孙子|孙女|外孙|小家伙|小祖宗|我儿|俺儿|我女子|囡囡|小宝|大宝|二宝|阿仔|个仔|个女|阿囡|小囡|孙孙|幺儿|崽崽|侄子|侄女|外甥",
  "@spouse":
    "老公|老婆|媳妇|我男人|俺男人|婆娘|孩子他爸|孩子他妈|老伴|对象|男朋友|女朋友|我先生|我太太|老头子|老婆子|我家那位|我家那口子",
  "@what": "什么|啥|哪个|哪样|哪种|哪款|哪件|哪双|哪条|哪家|么子|乜|推荐|建议",
  "@how": "怎么|咋|如何|怎样|点样|哪能|哪样|办法|窍门|诀窍|教我",
  "@when": "几点|啥时候|什么时候|啥时间|什么时间|多早|几时|哪天|几号|多会儿",
  "@much": "多少|几个|几斤|几两|几勺|几片|几件|几双|几瓶|几盒|几本|多大|多久|多长|几天|几分钟|几小时|几个钟",
  "@why": "为什么|为啥|为何|咋就|怎么就|怎么会|咋会|凭啥|凭什么|点解|做啥|干嘛|干啥|图啥",
  "@shall":
    "要不要|该不该|用不用|需不需要|能不能|会不会|可不可以|可以吗|可以不|行不行|行吗|行不|好不好|好吗|好不|能吗|能不|要得不|中不|得不得|得行不|成不|成吗|合适吗|合适不|没事吧|可以吧|没关系吧|去不去|得吗|得不|要不|是不是该",
  "@say":
    "怎么说|咋说|怎么开口|咋开口|怎么讲|咋讲|怎么回|咋回|回什么|回啥|写什么|写啥|写点啥|写点什么|发什么|发啥|发点啥|发点什么|说什么|说啥|说点啥|说点什么|怎么写|咋写|怎么跟|咋跟|怎么问|咋问",
  // What is asked of a thing she knows: how it is done, where it comes from, whether it is fine, how long.
  "@way":
    "怎|咋|啷|哪能|点算|点样|点整|如何|办法|法子|方法|做法|步骤|技巧|有招|啥招|么招|妙招|教我|教教|你教|窍门|诀窍|补救|有救|根治|去根|用什么|用啥|什么好|啥好|抹什么|抹啥|擦什么|擦啥|涂什么|涂啥|滴什么|滴啥|贴什么|贴啥|垫什么|垫啥|克服|缓解|修复|改善|护理|偏方|秘方|调理",
  "@reason":
    "为什|为啥|为何|点解|怎|咋|啷|回事|原因|情况|道理|原理|什么意思|啥意思|凭啥|凭什么|图啥|干嘛|干啥|缺什么|缺啥",
  "@fine":
    "吗|能不能|会不会|是不是|要不要|用不用|该不该|可不可以|好不好|行不行|有没有|算不算|能不|行不|好不|用不|响不|要不|得不|正常|要紧|没事吧|没事不|有事|问题|严重|危险|影响|好处|坏处|危害|有用|管用|好使|合适|可以|真的|关系|行伐|好伐|得伐|伐|咩|唔得|唔好|使唔使|好么|行么|用么|中不|有必要|靠谱|还能|毒不|毒没|什么病|啥病|碍事|毛病|好事|坏事|去医院|看医生|哪儿不好|哪里不好|算多",
  "@long":
    "多久|好久|多长|几天|几年|几个月|几个小时|几小时|几分钟|几个钟|几周|几次|多少|啥时|什么时|多会儿|几时|几耐|几久",
};

const NOT = "!";
const HERS = "~";

export const named = (words: string): string => words.replace(/@\w+/g, (set) => SETS[set] ?? "");

/** Thousands of lines name the same words: each list of them is kept once. */
const wordsOf = new Map<string, readonly string[]>();
function readWords(group: string): readonly string[] {
  const known = wordsOf.get(group) ?? named(group).split("|");
  wordsOf.set(group, known);
  return known;
}

export function readWhen(when: string): When {
  const groups = when.split(" ");
  const marked = (mark: string) =>
    groups.filter((group) => group.startsWith(mark)).map((group) => readWords(group.slice(1)));
  const [never = [], ...others] = marked(NOT);
  return {
    words: groups.filter((group) => !group.startsWith(NOT) && !group.startsWith(HERS)).map(readWords),
    never: others.length ? [never, ...others].flat() : never,
    hers: marked(HERS),
  };
}

const HAS_LETTER = /(?:^|\|)[^|](?:\||$)/;
/**
 * Of what must stand there the part with the fewest words: "演树" tells more than any word for a child, or any way to ask. A single letter
 * tells nothing.
 */
export function mostTelling(when: string): string {
  const groups = when
    .split(" ")
    .filter((group) => !group.startsWith(NOT) && !group.startsWith(HERS) && !HAS_LETTER.test(group))
    .toSorted((one, other) => Number(one.startsWith("@")) - Number(other.startsWith("@")) || one.length - other.length);
  return named(groups[0] ?? "");
}

const DIGIT = /\d/;
/** "52分钟" holds no "2分钟". */
function standsIn(text: string, word: string): boolean {
  const at = text.indexOf(word);
  return at >= 0 && !(DIGIT.test(word[0] ?? "") && DIGIT.test(text[at - 1] ?? ""));
}
const longestIn = (text: string, words: readonly string[]): string =>
  words.reduce((longest, word) => (word.length > longest.length && standsIn(text, word) ? word : longest), "");

/** What of a `when` stands where. */
export interface Found {
  now: readonly string[];
  before: readonly string[];
  hers: readonly string[];
  /** The more it names, the more it is meant. */
  fit: number;
}

/** "怎么回事", "没说什么": ask for no words to say. */
const NO_WORDS = /(?<=[怎咋]么?)回事|没说(?:什么|啥)|不怎么说/g;

/** `text`, `earlier`: his last messages; `hers`: her last words. */
export function findWhen({ words, never, hers }: When, text: string, earlier: string, herText: string): Found | null {
  if (longestIn(text, never)) return null;
  const meant = text.replace(NO_WORDS, " ");
  const answered = hers.map((group) => longestIn(herText, group));
  if (answered.includes("")) return null;
  const now: string[] = [];
  const before: string[] = [];
  for (const group of words) {
    const word = longestIn(meant, group);
    const told = word || longestIn(earlier, group);
    if (!told) return null;
    (word ? now : before).push(told);
  }
  const lengthOf = (some: readonly string[]) => some.join("").length;
  const fit =
    2 * now.length + lengthOf(now) + before.length + answered.length * 2 + (lengthOf(before) + lengthOf(answered)) / 2;
  return lengthOf(now) > 1 ? { now, before, hers: answered, fit } : null;
}
