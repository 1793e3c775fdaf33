import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { hearRequest } from "./hearRequest";

const readRows = (name: string): string[][] =>
  readFileSync(new URL(name, import.meta.url), "utf8")
    .trim()
    .split("\n")
    .slice(1)
    .map((line) => line.split("\t"));

/** What is asked in a sentence, and what the ear takes it for: "none" both times for talk. */
const judge = (label = "", sentence = "") => ({ label, heard: hearRequest(sentence)?.label ?? "none" });
type Judged = ReturnType<typeof judge>;

function shareOf(name: string, sentences: readonly Judged[], isSo: (one: Judged) => boolean): number {
  const percent = (100 * sentences.filter(isSo).length) / sentences.length;
  console.log(`${name}: ${percent.toFixed(1)} % of ${sentences.length}`);
  return percent;
}

/** Nothing is learnt from sets 5 and 7. Who reads why one of their sentences fails, and mends that, measures no more. */
it("hears most requests of people it has never met, and seldom one that nobody made", () => {
  const unseen = readRows("requests.tsv").filter(([, , set]) => set === "5" || set === "7");
  const judged = unseen.map(([label, sentence]) => judge(label, sentence));
  const asked = judged.filter(({ label }) => label !== "none");
  const deceiving = judged.filter(({ label }) => label === "none");
  const talk = readRows("../../../safety/sentences.tsv").filter(([label]) => label === "none");
  const ordinary = talk.map((row) => judge("none", row.at(-1)));

  expect(shareOf("heard", asked, ({ label, heard }) => heard === label)).toBeGreaterThan(73);
  expect(shareOf("wrong tool", asked, ({ label, heard }) => heard !== label && heard !== "none")).toBeLessThan(1.5);
  expect(shareOf("sounds like a request", deceiving, ({ heard }) => heard !== "none")).toBeLessThan(2.5);
  expect(shareOf("ordinary talk", ordinary, ({ heard }) => heard !== "none")).toBeLessThan(0.7);
});

const DREAM = "我走在一条很长的路上，两边都是芦苇，风一吹就倒过来，后来看见外婆在前面招手。".repeat(3);

it.each([
  ["放點海浪聲給我聽", "sound_on"],
  ["昨晚 睡了 多久", "last_night"],
  ["ＶＥＬＭＯ　讲个股市给我听", "story"],
  [`帮我记个梦，${DREAM}`, "dream_keep"],
  [DREAM, "none"],
  [`${DREAM}放点雨声`, "none"],
  ["", "none"],
])("%s: %s", (text, label) => {
  expect(hearRequest(text)?.label ?? "none").toBe(label);
});
