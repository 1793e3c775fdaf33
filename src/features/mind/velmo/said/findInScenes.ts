import { once } from "@/core/learnt";
import { clausesOf, plainText } from "@/core/plainText";
import { asksSomething, wantsYes } from "../content/whatIsMeant";
import { SCENES } from "./scenes/all";

/**
 * Something that people tell of, found by its words, and what she says to it. A line of `scenes/`, with tabs between: `when`, `mood`,
 * `says`, `next`.
 */
interface Scene {
  /** How he tells of it: `good`, `bad`, `any` of both, `sad`; `asks`: he wants to hear what she thinks. */
  mood: string;
  /** All of these must stand in what he tells: of each one of several words. */
  words: readonly (readonly string[])[];
  /** None of these may. */
  never: readonly string[];
  says: readonly string[];
  /** What she says to his next message, whatever it tells. */
  next: readonly string[];
}

/** Whoever it is of many: `@child` stands for all these words. */
const PEOPLE: Readonly<Record<string, string>> = {
  "@child":
    "孩子|娃|宝宝|闺女|女儿|儿子|孙子|孙女|外孙|小家伙|小祖宗|我儿|俺儿|我女子|囡囡|小宝|大宝|二宝|阿仔|个仔|个女|阿囡|小囡|孙孙|幺儿|崽崽|侄子|侄女|外甥",
  "@spouse":
    "老公|老婆|媳妇|我男人|俺男人|婆娘|孩子他爸|孩子他妈|老伴|对象|男朋友|女朋友|我先生|我太太|老头子|老婆子|我家那位|我家那口子",
};
/** Beside these a droll word would hurt. */
const GRAVE =
  /去世|过世|不在了|没了(?:妈|爸|娘|爹)|医院|住院|手术|离婚|遗[像物]|坟|葬|出事|头七|忌日|癌|昏倒|晕倒|火化|骨灰|墓|殡|灵堂|烧纸|寿衣|救护|急救|牺牲|追悼|病[床危]|陪床|抢救|昏迷|输液|化疗|透析|中风|瘫|出血|被骗|确诊|流产|自杀|警察|报警|走了[一二三四五六七八九十几半两\d]+[天年个]|[月年天]走的|走的那|走以?后|埋[了在]|忌[日辰]/;

const named = (words: string): string => words.replace(/@\w+/g, (people) => PEOPLE[people] ?? "");

const NOT = "!";
const BETWEEN = " / ";

function readScene(line: string): Scene {
  const [when = "", mood = "", says = "", next = ""] = line.split("\t");
  const groups = named(when).split(" ");
  return {
    mood,
    words: groups.filter((group) => !group.startsWith(NOT)).map((group) => group.split("|")),
    never: groups.filter((group) => group.startsWith(NOT)).flatMap((group) => group.slice(1).split("|")),
    says: says.split(BETWEEN),
    next: next ? next.split(BETWEEN) : [],
  };
}

/** Every two characters that stand together in a text. */
const pairsOf = (text: string): string[] => Array.from(text.slice(1), (letter, at) => text[at] + letter);

const HAS_LETTER = /(?:^|\|)[^|](?:\||$)/;
/** Of what must stand there the part with the fewest words: "演树" tells more than any word for a child. A single letter tells nothing. */
const mostTelling = (when: string): string =>
  when
    .split(" ")
    .filter((group) => !group.startsWith(NOT) && !HAS_LETTER.test(group))
    .reduce((best, group) => (best && !best.startsWith("@") && best.length <= group.length ? best : group), "");

const open = once(() => {
  const lines = SCENES.flatMap((some) => some.trim().split("\n"));
  // A message has few pairs of characters, and there are thousands of scenes: each is read when it may be meant.
  const byPair = new Map<string, number[]>();
  for (const [at, line] of lines.entries()) {
    for (const word of named(mostTelling(line.slice(0, line.indexOf("\t")))).split("|")) {
      const pair = word.slice(0, 2);
      const others = byPair.get(pair);
      if (others) others.push(at);
      else byPair.set(pair, [at]);
    }
  }
  const read = new Map<number, Scene>();
  const readAt = (at: number): Scene => {
    const scene = read.get(at) ?? readScene(lines[at]!);
    read.set(at, scene);
    return scene;
  };
  return {
    findNear: (text: string) => new Set(pairsOf(text).flatMap((pair) => byPair.get(pair) ?? [])),
    readAt,
    findSaid: (hers: string) => {
      const at = hers ? lines.findIndex((line) => line.includes(hers)) : -1;
      return at < 0 || !readAt(at).says.includes(hers) ? undefined : readAt(at);
    },
  };
});

const longestIn = (text: string, words: readonly string[]): string =>
  words.reduce((longest, word) => (word.length > longest.length && text.includes(word) ? word : longest), "");

interface Found {
  scene: Scene;
  /** What of it stands in his last message, and in the one before it. */
  now: readonly string[];
  before: readonly string[];
  fit: number;
}

function findIn(scene: Scene, text: string, earlier: string): Found | null {
  if (longestIn(text, scene.never)) return null;
  const now: string[] = [];
  const before: string[] = [];
  for (const group of scene.words) {
    const word = longestIn(text, group);
    const told = word || longestIn(earlier, group);
    if (!told) return null;
    (word ? now : before).push(told);
  }
  const lengthOf = (words: readonly string[]) => words.join("").length;
  const fit = 2 * now.length + lengthOf(now) + before.length + lengthOf(before) / 2;
  return lengthOf(now) > 1 ? { scene, now, before, fit } : null;
}

/** Something that she might say, with all that tells how well it suits what he has said. */
export interface Remark {
  text: string;
  signs: readonly string[];
}

/** "0" to "4": a length or number that grows by halves. */
const sizeOf = (number: number): string => String(Math.min(4, Math.floor(Math.log2(number + 1))));
const MOST = 8;
/** So much of a remark tells it from all others. */
const BEGINS = 6;

/** What she might say of the very things that he tells of: `told` is what he has said, `hers` her last words. */
export function findInScenes(told: readonly string[], hers: string): Remark[] {
  const { findNear, readAt, findSaid } = open();
  const [text = "", earlier = ""] = told.slice(-2).reverse().map(plainText);
  const how = asksSomething(text) || wantsYes(text) ? "asked" : "told";
  const isGrave = GRAVE.test(`${earlier}${text}`);
  const found = [...findNear(`${text}\n${earlier}`)]
    .map(readAt)
    .filter(({ mood }) => !isGrave || mood === "sad")
    .flatMap((scene) => findIn(scene, text, earlier) ?? [])
    .toSorted((one, other) => other.fit - one.fit)
    .slice(0, MOST);
  const clauses = clausesOf(text);
  const length = `${sizeOf(text.length / 3)}`;
  const ofScenes = found.flatMap(({ scene, now, before, fit }, place) => {
    const at = clauses.findLastIndex((clause) => now.some((word) => clause.includes(word)));
    const share = Math.floor((5 * now.join("").length) / text.length);
    const signs = [
      `fit${Math.min(20, Math.round(fit))}`,
      `place${place}`,
      `best${Math.min(6, Math.round(found[0]!.fit - fit))}`,
      `of${found.length}`,
      `groups${now.length}:${before.length}`,
      `share${share}`,
      `share${share}:${length}`,
      `last${Math.min(3, clauses.length - 1 - at)}:${sizeOf(clauses.length)}`,
      ...now.map((word) => `=${word}`),
      ...before.map((word) => `<${word}`),
    ];
    return scene.says.map((said) => ({
      text: said,
      signs: [...signs, `mood:${scene.mood}`, `mood:${scene.mood}:${how}`, `~${said.slice(0, BEGINS)}`],
    }));
  });
  const going = findSaid(hers);
  const asked = /？$/.test(hers) ? "answers" : "goes";
  const onwards = (isGrave ? [] : (going?.next ?? [])).map((said) => ({
    text: said,
    signs: [
      "then",
      `then:${how}`,
      asked,
      `${asked}${length}`,
      `then:${going?.mood}`,
      `then:${found.length}`,
      `~${said.slice(0, BEGINS)}`,
    ],
  }));
  return [...ofScenes, ...onwards];
}
