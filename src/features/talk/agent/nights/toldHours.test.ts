import { storedRingNight } from "@tests/kits/nights";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { withToldHours } from "./toldHours";

beforeAll(() => void vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-09T09:00:00+08:00") }));
afterAll(() => void vi.useRealTimers());

it.each([
  ["大概一点睡的 七点起的", "帮我记上昨晚睡眠", "大概一点睡的 七点起的，帮我记一下睡眠"],
  ["我其实两点才睡着", "帮我改一下", "我其实两点才睡着，帮我记一下睡眠"],
  ["昨晚一点睡的", "帮我记录今晚的睡眠", null],
  ["昨晚一点睡的", "记一下我昨晚十二点睡的", null],
  ["今天三点开会", "帮我改一下", null],
  ["大概一点睡的", "好的", null],
])("%s, then %s", (told, text, asked) => {
  expect(withToldHours(text, told)).toBe(asked);
});

it("leaves what a ring has measured, and tells how to put the rest beside it", async () => {
  await upsertSleepNight(storedRingNight("2026-12-09"));
  expect(withToldHours("帮我改一下", "我其实两点才睡着")).toBe("昨晚的睡眠记录怎么改");
});
