import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { hearAfterKept } from "./hearAfter";

/** Nothing is learnt from this set. Who reads why one of its sentences fails, and mends that, measures no more. */
const UNSEEN = "7";
const rows = readFileSync(new URL("learnt/afterKept.tsv", import.meta.url), "utf8")
  .trim()
  .split("\n")
  .map((line) => line.split("\t"))
  .filter(([, , set]) => set === UNSEEN);

it("hears what somebody wants of what was just kept, and leaves talk alone", () => {
  const wishes = rows.filter(([label]) => label !== "talk");
  const heard = wishes.filter(([label, sentence = ""]) => hearAfterKept(sentence) === label);
  const taken = rows.filter(([label, sentence = ""]) => label === "talk" && hearAfterKept(sentence));
  console.log(
    `heard: ${heard.length} of ${wishes.length}, talk taken: ${taken.length} of ${rows.length - wishes.length}`,
  );
  expect(heard.length / wishes.length).toBeGreaterThan(0.6);
  // They were written to sound like it; of ordinary talk it takes one in eighty.
  expect(taken.length).toBeLessThan(6);
});

it.each([
  ["现在不怕黑了，那条可以去掉了", "forget"],
  ["我WiFi密码是tiantian2020记一下", null],
  ["你叫什么来着", null],
  ["哎不对，别删", "restore"],
  ["我没让你删啊", "restore"],
  ["忘不掉他", null],
])("takes %s, right after something was kept, for %s", (message, wish) => {
  expect(hearAfterKept(message)).toBe(wish);
});
