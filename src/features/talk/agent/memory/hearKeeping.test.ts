import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { asksToKeep, matterOf } from "./hearKeeping";
import { readWishToKeep } from "./wishToKeep";

const UNSEEN = ["5", "7"];
const readUnseen = (path: string): string[][] =>
  readFileSync(new URL(path, import.meta.url), "utf8")
    .trim()
    .split("\n")
    .map((line) => line.split("\t"))
    .filter((row) => UNSEEN.includes(row.at(-1) ?? ""));

const shareOf = (name: string, texts: readonly string[], isSo: (text: string) => boolean): number => {
  const percent = (100 * texts.filter(isSo).length) / texts.length;
  console.log(`${name}: ${percent.toFixed(1)} % of ${texts.length}`);
  return percent;
};
const isKept = (text: string) => readWishToKeep(text) !== null;

/** Nothing is learnt from these sets. Who reads why one of their sentences fails, and mends that, measures no more. */
it("hears most of what people whom it has never met ask her to keep, and hardly ever what nobody did", () => {
  const asked = readUnseen("learnt/kept.tsv").flatMap(([said = ""]) => (/[记忘記]/.test(said) ? said : []));
  const requests = readUnseen("../requests/learnt/requests.tsv");
  const sentencesOf = (...labels: string[]) =>
    requests.flatMap(([label = "", sentence = ""]) => (labels.includes(label) ? sentence : []));
  expect(shareOf("kept", asked, isKept)).toBeGreaterThan(84);
  expect(shareOf("talk kept", sentencesOf("none"), isKept)).toBeLessThan(0.7);
  expect(
    shareOf("dreams, hours and calls kept", sentencesOf("dream_keep", "enter_sleep", "wake"), isKept),
  ).toBeLessThan(2.5);
});

it.each([
  ["别忘了明早七点叫我", "wake"],
  ["昨晚一点睡的，七点醒，给我记上", "enter_sleep"],
  ["昨晚梦见我爸了，帮我记下来", "dream_keep"],
  ["我老是梦见考试，帮我记一下", "remember"],
  ["帮我记下我每天12点睡7点醒", "remember"],
  ["帮我记一下明天七点起床", "remember"],
  ["帮我记个事 明天去医院", "remember"],
  ["帮我记个事", "announced"],
  ["帮我记住我老公手机号", "announced"],
  ["帮我记住我老公手机号13812345678", "remember"],
  ["这个梦帮我记下来 别明儿又忘了", "dream_keep"],
  ["幫我把這個夢記下來", "dream_keep"],
  ["给我记到梦里头", "dream_keep"],
])("takes %s for %s", (message, matter) => {
  expect(matterOf(message)).toBe(matter);
});

it.each([
  "记住了",
  "我记着呢",
  "记下来了吗",
  "你能记住我说的话吗",
  '杯子就在鞋柜上，还贴个条儿："别忘了"。我早上愣是没瞅见',
])("is asked to keep nothing by %s", (message) => {
  expect(asksToKeep(message)).toBe(false);
});
