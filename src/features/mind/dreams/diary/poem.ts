import { cutText } from "@/core/cutText";
import { callAI } from "@/features/mind/ai/callAI";
import { PATIENCE_MS } from "@/features/mind/ai/patience";
import { extractDreamImages, IMAGE_NAMES } from "./motifs";
import type { DreamEntry } from "./types";

type Told = Pick<DreamEntry, "text" | "tags" | "mood">;

/** Words that tell whose dream it is, in this order. */
const NAMING: readonly [RegExp, string][] = [
  [/\d{4}[年-]\d{1,2}[月-]\d{1,2}/g, "某天"],
  [/我[叫姓是].{1,6}[。，,\s]/g, ""],
  [/(?:北京|上海|深圳|广州|杭州|成都|武汉|南京|重庆|天津|长沙|西安|郑州|苏州)市?/g, "某座城市"],
  [/[A-Z][a-z]+/g, "某人"],
  [/公司|单位/g, "某个地方"],
];
const withoutNames = (text: string) =>
  NAMING.reduce((cleaned, [named, plain]) => cleaned.replace(named, plain), text).trim();

const LONGEST_LINE = 40;
const SCENES: Readonly<Record<string, string>> = {
  water: "一片水",
  flying: "自己在飞",
  falling: "在坠落",
  chased: "被追赶着",
};
const PLAIN_WAKING: Readonly<Record<string, string>> = { 不安: "心有余悸", 平静: "一切如常" };
const WAKING: Readonly<Record<string, string>> = { 不安: "心跳还在加速", 平静: "窗外还是黑的", 愉快: "嘴角还挂着笑" };

const sceneOf = (motif: string): string => `梦见${SCENES[motif] ?? `一场关于${IMAGE_NAMES[motif]}的梦`}`;

/** Three lines by rules. */
export function anonymizeDream(dream: Told): string {
  const mood = dream.mood || "平静";
  const [motif, second] = extractDreamImages(dream);
  const signature = `—— 一个${mood}的夜旅人`;
  if (motif && second) {
    return [sceneOf(motif), `醒来时${WAKING[mood] ?? "记忆开始褪色"}`, signature].join("\n");
  }
  const text = withoutNames(dream.text);
  const line = text.length > LONGEST_LINE ? `${cutText(text, LONGEST_LINE)}…` : text;
  return [line, `醒来时${PLAIN_WAKING[mood] ?? "略感恍惚"}`, signature].join("\n");
}

/** For strangers, the image alone: a name or a number may stand anywhere in the words. */
function poemOfImage(dream: Told): string {
  const [motif, second] = extractDreamImages(dream);
  if (second) return anonymizeDream(dream);
  return anonymizeDream({ ...dream, text: motif ? sceneOf(motif) : "梦里的事，天一亮就说不清了" });
}

const LINES = 3;
/** A telephone's, an address's: no poem needs it. */
const LONG_NUMBER = /\d(?:[ -]?\d){4}/;
const ORDER =
  "把下面这则梦境日记改写成一首三行的匿名短诗。去掉一切能认出是谁的东西：人名、地名、公司名、日期。留下梦的情绪和最要紧的画面。每行不超过20个字，像陌生人留在沙滩上的漂流瓶，温柔，隔着一点距离。";

/** The same by the AI; by rules where it writes no poem. */
export async function aiAnonymizeDream({ text: told, mood }: Told): Promise<string> {
  // A bottle's tag would put the sea into every dream.
  const dream = { text: told, mood, tags: [] };
  const motifs = extractDreamImages(dream).map((key) => IMAGE_NAMES[key]);
  const clues = motifs.length ? `\n意象线索：${motifs.join("、")}。` : "";
  const request = `${ORDER}${clues}\n\n原始梦境：\n情绪：${mood}\n内容：${told}\n\n只输出3行诗，不要任何解释。`;
  const { text } = await callAI(request, {
    temperature: 0.85,
    fallback: "",
    isMaterial: true,
    timeoutMs: PATIENCE_MS.fewWords,
  });
  const lines = text.split("\n").filter((line) => line.trim());
  const isPoem = lines.length > 1 && !LONG_NUMBER.test(text);
  return isPoem ? lines.slice(0, LINES).join("\n").trim() : poemOfImage(dream);
}
