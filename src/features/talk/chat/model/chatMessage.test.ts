import { expect, it } from "vitest";
import { shownTime } from "./chatMessage";

const made = { role: "ai", text: "", time: "今天 23:50", createdAt: "2026-12-10T23:50:00+08:00" } as const;

it.each([
  ["2026-12-10T23:59:00+08:00", "今天 23:50"],
  ["2026-12-11T00:01:00+08:00", "昨天 23:50"],
  ["2026-12-20T08:00:00+08:00", "12月10日 23:50"],
])("tells at %s when a message was made", (now, shown) => {
  expect(shownTime(made, Date.parse(now))).toBe(shown);
});
