import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { kv } from "@/platform/kv";
import {
  isNightPublishedOnDiscover,
  loadPublishedNights,
  markNightPublishedOnDiscover,
} from "./nights/publishedNights";
import {
  claimSquadWeeklyReward,
  joinSleepSquad,
  leaveSleepSquad,
  loadSleepSquad,
  loadSleepSquadState,
  recordSquadFeedContribution,
  recordSquadUserCheckIn,
  sleepSquad,
} from "./squad/squadStore";

const BLOCKED = "本周已退出眠友圈，不能再加入";
const stored = async (key: string) => JSON.parse((await kv.getItem(key)) ?? "null");
const turnClock = (date: string) => vi.setSystemTime(new Date(`${date}T10:00:00`));

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  turnClock("2026-06-13");
});
afterEach(() => void vi.useRealTimers());

it("keeps a circle of its own for a week, where no server is", async () => {
  expect(await recordSquadFeedContribution()).toBeNull();
  expect(await leaveSleepSquad()).toBe(true);
  expect(await joinSleepSquad("早醒型")).toMatchObject({ ok: true, squad: { weekKey: "2026-06-08", memberCount: 4 } });
  for (const night of ["06-12", "2026-06-12", "2026-06-11"]) await recordSquadUserCheckIn(night);
  for (let posts = 0; posts < 2; posts++) await recordSquadFeedContribution();
  expect(await loadSleepSquad()).toMatchObject({
    userCheckInDates: ["2026-06-12", "2026-06-11"],
    myCount: 3,
    myRank: 1,
  });
  expect((await claimSquadWeeklyReward()).message).toBe("周中只显示预计分成，周日 24:00 后结算入账");

  await leaveSleepSquad();
  expect(await joinSleepSquad("早醒型")).toEqual({ ok: false, message: BLOCKED });
  expect(sleepSquad.get()).toMatchObject({ squad: null, joinStatus: "blocked", joinMessage: BLOCKED });
  turnClock("2026-06-15");
  expect(await loadSleepSquadState()).toMatchObject({ joinStatus: "none", squad: null });
  expect((await joinSleepSquad("早醒型")).ok).toBe(true);
  turnClock("2026-06-22");
  // What the server hasn't heard of stays.
  await sleepSquad.change((state) => ({ ...state, owedNights: ["2026-06-21"] }));
  expect(await loadSleepSquadState()).toMatchObject({ squad: null, owedNights: ["2026-06-21"] });
});

it("reads the bare circle of earlier versions", async () => {
  const squad = { id: "7", sleepType: "早醒型", weekKey: "2026-06-08", joinedAt: "2026-06-08T00:00:00Z", members: [] };
  await kv.setItem("@velmo_sleep_squad", JSON.stringify(squad));
  sleepSquad.forget();
  expect(await loadSleepSquadState()).toMatchObject({ joinStatus: "joined", squad: { id: "7", leaderboard: [] } });
});

it("remembers which nights were shared, also those that earlier versions wrote without a year", async () => {
  const [key, at] = ["@velmo_discover_published_nights", "2026-01-02T00:00:00.000Z"];
  const old = [
    "06-11",
    { nightDate: "12-31", publishedAt: at },
    { nightDate: "2025-12-31", publishedAt: "x" },
    "6/1",
    5,
  ];
  await kv.setItem(key, JSON.stringify(old));
  const nights = [
    { nightDate: "2026-06-11", publishedAt: new Date().toISOString() },
    { nightDate: "2025-12-31", publishedAt: at },
  ];
  expect(await loadPublishedNights()).toEqual(nights);
  await expect.poll(() => stored(key)).toEqual(nights);
  expect(await isNightPublishedOnDiscover("6-12")).toBe(false);
  await joinSleepSquad("早醒型");
  for (const date of ["6-12", "2026-06-12", "6/13", "2026-06-11"]) await markNightPublishedOnDiscover(date);
  expect(await isNightPublishedOnDiscover("2026-06-12")).toBe(true);
  expect((await stored(key)).map(({ nightDate }: { nightDate: string }) => nightDate)).toEqual(["2026-06-12", "2026-06-11", "2025-12-31"]); // biome-ignore format: a list
  // A night that was marked before counts for a circle that is new.
  await expect.poll(async () => (await loadSleepSquad())?.userCheckInDates).toEqual(["2026-06-12", "2026-06-11"]);
});
