import { expect, it } from "vitest";
import { baseOf, byField, byId, mergeCopies, syncFingerprint, withUnanswered } from "./merge";

interface Item {
  id: string;
  text: string;
}

const shape = byId<Item>(({ id }) => id);
/** "a1 b" is the record a with the text 1, and the record b without one. */
const read = (line: string): Item[] =>
  line ? line.split(" ").map((word) => ({ id: word.charAt(0), text: word.slice(1) })) : [];
const print = (list: Item[]) => list.map(({ id, text }) => id + text).join(" ");

it.each([
  // base, phone, server, both
  ["added on both sides", "a", "a b", "a c", "a b c"],
  ["removed on the phone", "a b", "a", "a b", "a"],
  ["removed on the server", "a b", "a b", "a", "a"],
  ["edited on the phone", "a1 b1", "a2 b1", "a1 b3", "a2 b3"],
  ["edited on both sides", "a1", "a2", "a3", "a2"],
  ["edited here, removed there", "a1", "a2", "", "a2"],
  ["removed here, edited there", "a1", "", "a2", "a2"],
  ["never met before", undefined, "a1 b1", "b2 c2", "a1 b2 c2"],
])("merges what was %s", (_name, base, phone, server, both) => {
  const common = base === undefined ? undefined : baseOf(shape, read(base));
  expect(print(mergeCopies(shape, common, read(phone), read(server)))).toBe(both);
});

it.each([
  // agreed, sent without an answer, phone, server, both
  ["taken back since", "a1", "a2", "a1", "a2", "a1"],
  ["never taken, and edited by another phone", "a1", "a2", "a1", "a3", "a3"],
  ["removed, and added again", "a1 b1", "b1", "a1 b1", "b1", "a1 b1"],
  ["kept, and removed by another phone", "a1 b1", "a1 b2", "a1 b2", "b2", "b2"],
])("knows its own change on the server when it was %s", (_name, agreed, sent, phone, server, both) => {
  const [base, copy, remote] = [agreed, sent, server].map((line) => baseOf(shape, read(line)));
  const common = withUnanswered(base ?? {}, [copy ?? {}], remote ?? {});
  expect(print(mergeCopies(shape, common, read(phone), read(server)))).toBe(both);
});

it("merges the fields of a record, and a record that is not there yet", () => {
  const fields = byField<Record<string, number> | null>({ height: 170, weight: 65 });
  const blank = baseOf(fields, fields.blank);
  expect(mergeCopies(fields, blank, { height: 181, weight: 65 }, { height: 170, weight: 71 })).toEqual({
    height: 181,
    weight: 71,
  });
  expect(mergeCopies(fields, undefined, null, { height: 181 })).toEqual({ height: 181 });
});

it("takes the fingerprint over UTF-16 units", () => {
  expect([[], undefined].map(syncFingerprint)).toEqual(["2:1947613349", "0:2166136261"]);
});
