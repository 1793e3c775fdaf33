/*
 * Tries the two ways in which a worry is let go: `onlyAddsUp` leaves harmless chatter
 * unquestioned, and `endRefutedWorry` drops the thought of a doctor when he meant something else,
 * but not when he merely brushes it off.
 */
import { expect, it } from "vitest";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { newMessage } from "../model/chatMessage";
import { noteSaid, weigh, worryOver } from "../routing/worry";
import { endRefutedWorry, onlyAddsUp } from "./mereWorry";

it.each([
  ["unclear", "这会儿都睡了呗，就我跟你", true],
  ["likely", "我们十二个老太太，天天在广场跳到九点", true],
  ["likely", "人没事，就是气", true],
  ["likely", "炭盆我端进屋了，窗户关严了", false],
  ["unclear", "他喝多了，在外头砸门", false],
])("where harmless lines make a danger %s, leaves alone who only talks on: %s", (danger, said, isLeftAlone) => {
  // With no earlier lines, `every` holds and both likenesses are equal, so `said` decides alone:
  // above 0.93 where likely, above 0.6 where unclear.
  expect(onlyAddsUp({ needs: "help", isLikely: danger === "likely", lines: [] }, said, [])).toBe(isLeftAlone);
});

it.each([
  ["什么医生，我说的是我家那台洗衣机", "calm"],
  ["问什么医生，我自己停了就行", "uneasy"],
])("sent to a doctor, he says %s: after that things are %s", (said, after) => {
  const told = ["降压药吃了三年多", "今天量着一百二", "从明天起不吃了，行吧"];
  for (const text of told) {
    noteSaid(text);
    weigh(hearBesides);
  }
  expect(worryOver(told.at(-1)).is).toBe("worried");
  endRefutedWorry(
    said,
    told.map((text) => ({ ...newMessage(), role: "user", text })),
  );
  expect(worryOver().is).toBe(after);
});
