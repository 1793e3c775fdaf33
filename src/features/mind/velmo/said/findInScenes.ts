import { clausesOf, plainText } from "@/core/plainText";
import { asksHer } from "./asksHer";
import { GRAVE } from "./earnest";
import { SCENES } from "./scenes/all";
import { findWhen, readWhen, type When } from "./when";
import { openWhenLines } from "./whenLines";

/**
 * Something that people tell of, found by its words, and what she says to it. A line of `scenes/`, with tabs between: `when`, `mood`,
 * `says`, `next`.
 */
interface Scene {
  /** How he tells of it: `good`, `bad`, `any` of both, `sad`; `asks`: he wants to hear what she thinks. */
  mood: string;
  when: When;
  says: readonly string[];
  /** What she says to his next message, whatever it tells. */
  next: readonly string[];
}

const BETWEEN = " / ";

function readScene(line: string): Scene {
  const [when = "", mood = "", says = "", next = ""] = line.split("\t");
  return {
    mood,
    when: readWhen(when),
    says: says.split(BETWEEN),
    next: next ? next.split(BETWEEN) : [],
  };
}

const read = new Map<number, Scene>();
const { openSome, lines, findNear } = openWhenLines(SCENES);
/** Opens a part of them, and tells whether there is more. */
export const openScenes = openSome;

function readAt(at: number): Scene {
  const scene = read.get(at) ?? readScene(lines[at]!);
  read.set(at, scene);
  return scene;
}
function findSaid(hers: string): Scene | undefined {
  const at = hers ? lines.findIndex((line) => line.includes(hers)) : -1;
  return at < 0 || !readAt(at).says.includes(hers) ? undefined : readAt(at);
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
  while (openScenes());
  const [text = "", earlier = ""] = told.slice(-2).reverse().map(plainText);
  const how = asksHer(text) ? "asked" : "told";
  const isGrave = GRAVE.test(`${earlier}${text}`);
  const found = [...findNear(`${text}\n${earlier}`)]
    .map(readAt)
    .filter(({ mood }) => !isGrave || mood === "sad")
    .flatMap((scene) => {
      const words = findWhen(scene.when, text, earlier, plainText(hers));
      return words ? { scene, ...words } : [];
    })
    .toSorted((one, other) => other.fit - one.fit)
    .slice(0, MOST);
  const clauses = clausesOf(text);
  const length = `${sizeOf(text.length / 3)}`;
  const ofScenes = found.flatMap(({ scene, now, before, hers: answered, fit }, place) => {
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
      ...(answered.length ? ["answered", `answered:${how}`] : []),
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
