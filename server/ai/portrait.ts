import { asText, type JsonRecord } from "@/core/read";

/** A second wording for each weather: title, care, and what is said around the user's own words. */
const WORDINGS: Readonly<Record<string, readonly [title: string, careHint: string, before: string, after: string]>> = {
  mist: ["雾里有一盏灯", "看不清的，天亮再看。", "「", "」停在雾里，没有走远。"],
  tide: ["潮水收了一半", "先把鞋子留在岸上。", "「", "」被放在沙滩上，浪够不着。"],
  ember: ["灰里一点红", "不用吹，它会自己暗。", "「", "」离火远了一点。"],
  courtyard: ["院里只有月光", "门虚掩着就好。", "「", "」坐在台阶上，不吵。"],
  thin_ice: ["冰面停着鸟", "站着不动，也算过河。", "「", "」先留在岸边。"],
  soft_rain: ["屋檐下的雨", "伞收好，雨在外面。", "「", "」淋湿了一角，晾着。"],
  hollow: ["空瓶装着风", "不用急着装满。", "「", "」在瓶底响了一下。"],
};

/** Says in its own words what the app made of the evening. */
export function wordPortrait({ weather, echo, careHint }: JsonRecord): JsonRecord {
  const [title, care, before, after] = WORDINGS[asText(weather) ?? ""] ?? [];
  const words = asText(echo)?.replace(/^心里偏「|」$/g, "");
  return { title, careHint: care ?? careHint, ...(words && before && { oneLiner: `${before}${words}${after}` }) };
}
