/*
 * Tests the evening from its answers to the sown seed: the portrait's figures and words, the
 * server's share in them, the weights of the draw, the life of the stored session, and the step
 * where the ritual stands. The server is replaced by a queue of answers that also records what it
 * was asked. The session tests set the clock by hand, since the night to which a session belongs
 * is worked out from the time of its last save.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { GardenPlant } from "@/features/play/garden/rules/types";
import { replaceDreamGardenState } from "@/features/play/garden/store/dreamGarden";
import { kv } from "@/platform/kv";
import { computeEventWeights, readableReason, weightedDraw } from "./draw";
import { buildTonightPortrait } from "./portrait";
import * as session from "./session";
import { buildTonightPortraitSmart } from "./smartPortrait";
import { getTonightStep, standingStep } from "./standing";
import type { TonightInput } from "./types";

vi.mock("@/platform/database", () => import("@tests/kits/database"));
/**
 * Hoisted because `vi.mock` is lifted above the imports, where an ordinary constant wouldn't exist
 * yet.
 */
const server = vi.hoisted(() => ({ answers: [] as object[], asked: [] as { body?: unknown; timeoutMs?: number }[] }));
vi.mock("@/features/user/account/serverCall", () => ({
  async callServer(request: object) {
    server.asked.push(request);
    // With the queue used up each further try meets a dead network, so a test lists just the
    // answers that matter.
    return server.answers.shift() ?? { ok: false, error: "network", status: 0 };
  },
}));

/**
 * The base of many tests. Its card weighs 0.75 and no line was written, so residue is 0.45 * 0.75
 * + 0.25 * 0.15 = 0.375.
 */
const FLAT: TonightInput = { mood: "flat", residueIds: ["loop"], freeText: "" };
/**
 * More than 24 hits, so the heat stops at 1, and less stress than before, which counts as calmed.
 */
const smash = { hits: 30, stressBefore: 4, stressAfter: 2 };

describe("the portrait", () => {
  // The four figures are arousal, residue, body and sleep gate, in this order; then come title,
  // echo, sentence and tags.
  it.each<[TonightInput, number[], string, string, string, string[]]>([
    [
      FLAT,
      [0.4325, 0.375, 0.6525, 0.804625],
      "空庭待月",
      "复读的一句话",
      "院子空着，只放得下「复读的一句话」。",
      ["残留·中", "身体·还行", "闸门·敞开"],
    ],
    [
      { mood: "tight", smash, residueIds: [], freeText: "好烦呀睡不着" },
      [0.5225, 0.55, 0.8025, 0.732875],
      "余烬未熄",
      "好烦呀睡不着",
      "火小了，但「好烦呀睡不着」还温着。",
      ["残留·中", "身体·松", "闸门·敞开"],
    ],
    [
      { mood: "soft", residueIds: [], freeText: " " },
      [0.3875, 0.15, 0.6525, 0.903625],
      "细雨入夜",
      "心里偏「软」",
      "雨声里，「软」轻了一些。",
      ["残留·轻", "身体·还行", "闸门·敞开"],
    ],
    // The card for a line of one's own, without the line.
    [
      { mood: "soft", residueIds: ["other"], freeText: "" },
      [0.3875, 0.24, 0.6525, 0.872125],
      "细雨入夜",
      "心里偏「软」",
      "雨声里，「软」轻了一些。",
      ["残留·轻", "身体·还行", "闸门·敞开"],
    ],
    [
      { mood: "empty", residueIds: ["gone"], freeText: "" },
      [0.4175, 0.2625, 0.6525, 0.85075],
      "中空的回声",
      "",
      "空落落时，先点一盏很小的灯。",
      ["残留·轻", "身体·还行", "闸门·敞开"],
    ],
  ])("tells how %o comes into the night", (input, figures, title, echo, oneLiner, tags) => {
    const portrait = buildTonightPortrait(input);
    const { arousal, residue, body, sleepGate } = portrait.features;
    // Rounded to seven places, because `toEqual` would fail on the last digits of floating-point
    // sums.
    expect([arousal, residue, body, sleepGate].map((value) => Number(value.toFixed(7)))).toEqual(figures);
    expect(portrait).toMatchObject({ title, echo, oneLiner, tags });
  });

  it("repeats twelve characters of a longer line, and ten inside the sentence", () => {
    // Fifteen characters, longer than both limits, so each cut shows.
    const { echo, oneLiner } = buildTonightPortrait({
      mood: "soft",
      residueIds: [],
      freeText: "一二三四五六七八九十一二三四五",
    });
    expect([echo, oneLiner]).toEqual(["一二三四五六七八九十一二", "雨声里，「一二三四五六七八九十」轻了一些。"]);
  });
});

describe("the server's words", () => {
  // Emptied in place, since the mock pushes to this same array.
  beforeEach(() => void server.asked.splice(0));
  const ask = (...answers: object[]) => {
    // The mock looks the queue up anew at each call, so a fresh array is enough here.
    server.answers = answers;
    return buildTonightPortraitSmart(FLAT);
  };
  const ok = (data: unknown) => ({ ok: true, status: 200, data });

  it("replace what they are better at, cut to size", async () => {
    const local = buildTonightPortrait(FLAT);
    // The line break and the double blank become one blank each, the number isn't text, and tags
    // aren't among the fields that a reply may replace.
    expect(await ask(ok({ title: " 夜里  的\n雾 ", oneLiner: 7, tags: ["x"] }))).toMatchObject({
      ...{ title: "夜里 的 雾", oneLiner: local.oneLiner, careHint: local.careHint, tags: local.tags },
    });
    expect((await ask(ok({ title: "雾".repeat(20) }))).title).toBe("雾".repeat(16));
    // Advice to take pills doesn't pass `enforceAiText`, which then gives the local words it was
    // handed as fallback.
    expect((await ask(ok({ careHint: "睡前吃两片安眠药就好。" }))).careHint).toBe(local.careHint);
  });

  // The last figure is the number of requests. A lost or unreadable answer is asked for once more,
  // a refusal or a missing session isn't.
  it.each([
    ["no network", [{ ok: false, error: "network", status: 0 }], 2],
    ["a refusal", [{ ok: false, error: "http_500", status: 500 }], 1],
    ["no session", [{ ok: false, error: "no_session", status: 0 }], 1],
    ["a page of the hotel's network", [{ ok: false, error: "invalid_body", status: 200 }], 2],
  ])("aren't waited for longer than two tries: %s", async (_, answers, tries) => {
    expect((await ask(...answers)).title).toBe("空庭待月");
    // Checks two things at once: how many requests were made, and that each had sixteen seconds.
    expect(server.asked.map(({ timeoutMs }) => timeoutMs)).toEqual(Array(tries).fill(16_000));
  });
});

describe("the draw", () => {
  const portrait = buildTonightPortrait(FLAT);
  // Undefined for an act that the options have filtered out.
  const weightOf = (id: string, options = {}) =>
    computeEventWeights(portrait, options).find(({ event }) => event.id === id)?.weight;

  it("weighs every act by how the user comes into the night", () => {
    expect(weightOf("E01")).toBeCloseTo(1.232296875, 9);
    expect(weightOf("E05")).toBeCloseTo(0.433911075, 9);
    expect(weightOf("E01", { recentEventIds: ["E01"] })).toBeCloseTo(1.232296875 * 0.35, 9);
    // The sum over the whole pool would show a changed weight or formula even in acts that aren't
    // checked by name.
    const total = computeEventWeights(portrait).reduce((sum, { weight }) => sum + weight, 0);
    expect(total).toBeCloseTo(24.34, 2);
    // Social acts gain where the echo is about people.
    const meeting = buildTonightPortrait({ ...FLAT, residueIds: ["meet"] });
    // The social affinity itself rises from 0.45 to 0.85. The margin is smaller because an act's
    // other tags share in the mean, and this card also weighs less than that of `FLAT`.
    const social = computeEventWeights(meeting).find(({ event }) => event.id === "E02")?.weight ?? 0;
    expect(social).toBeGreaterThan((weightOf("E02") ?? 0) * 1.2);
  });

  it("draws by the weights, and never what was put back or is done", () => {
    // With 0 the rest is used up by the very first weight, so the first act of the pool is drawn.
    const first = weightedDraw(portrait, { rand: () => 0 });
    expect(first).toMatchObject({ event: { id: "E01" }, reason: "今夜态偏「空庭待月」，「封存瓶」更贴 seal" });
    expect(readableReason(first?.reason ?? "")).toBe("今夜态偏「空庭待月」，「封存瓶」更贴收口");
    // So near to 1 that the rest outlasts every weight but the last: the gap to the total is far
    // below the least weight of 0.05.
    expect(weightedDraw(portrait, { rand: () => 0.999999 })?.event.id).toBe("E30");
    // One act is put back and one is done, so the third is now the first, and 28 of thirty remain.
    const left = { excludeId: "E01", doneEventIds: ["E02"], rand: () => 0 };
    expect(weightedDraw(portrait, left)?.event.id).toBe("E03");
    expect(computeEventWeights(portrait, left)).toHaveLength(28);
  });
});

describe("the session", () => {
  const KEY = "@velmo_chapter7_session_v1";
  // The offset is that of the zone set below, so the hours read as local time wherever the tests
  // run.
  const at = (time: string) => vi.setSystemTime(new Date(`${time}:00+08:00`));
  /** The app begins anew, with what lies on the phone. */
  function start() {
    // Drops what is held in memory; the next load has to read the storage again.
    session.chapter7Session.forget();
    return session;
  }
  beforeEach(() => {
    // Only the date is faked. Real timers go on, so nothing that is awaited can hang on a stopped
    // clock.
    vi.useFakeTimers({ toFake: ["Date"] });
    vi.stubEnv("TZ", "Asia/Shanghai");
  });
  // The tests after this block save sessions by the real clock again.
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
  });

  it("lasts an evening, over midnight and over the end of the app, and no longer", async () => {
    at("2026-03-01T23:55");
    const first = start();
    await first.saveChapter7Session({ step: "feel", mood: "soft", residueIds: ["loop"], freeText: "还在想" });
    // A field given as undefined must vanish from what is stored, not merely be skipped; the
    // missing mood is checked after the restart.
    await first.saveChapter7Session({ step: "portrait", mood: undefined });
    const left = { step: "portrait", residueIds: ["loop"], freeText: "还在想", nightDate: "2026-03-01" };
    // Past midnight but before 04:00, so the save of 23:55 still belongs to this evening.
    at("2026-03-02T00:10");
    const second = start();
    expect(await second.loadChapter7Session()).toMatchObject(left);
    expect(await second.loadChapter7Session()).not.toHaveProperty("mood");
    await second.saveChapter7Session({ step: "done" });
    // The last save was at 00:10 and belongs to the evening before, so an empty session is shown
    // in its place.
    at("2026-03-02T21:00");
    expect(second.getChapter7SessionSync()).toMatchObject({ step: "intro", freeText: "", nightDate: "2026-03-02" });
    // The new evening's answers aren't laid over yesterday's.
    expect(await second.saveChapter7Session({ step: "mood" })).toMatchObject({ step: "mood", residueIds: [] });
    // Nor is who couldn't sleep any more done with the evening to come.
    at("2026-03-03T04:20");
    // After 04:00 the evening day is already the new one, but the night's date is still the old
    // one.
    await second.saveChapter7Session({ step: "done" });
    at("2026-03-03T06:00");
    expect(second.getChapter7SessionSync().step).toBe("done");
    // The evening day is the same as at 04:20. Only the night's date, the second half of
    // `ritualNight`, tells the two apart.
    at("2026-03-03T22:00");
    expect(second.getChapter7SessionSync().step).toBe("intro");
  });

  it("reads what is damaged as far as it goes", async () => {
    at("2026-03-01T22:00");
    // A time of this evening is needed: without a valid one `ofNight` would put an empty session
    // in place of the damaged one, and nothing of it could be checked.
    const { updatedAt } = start().getChapter7SessionSync();
    // A text where a list belongs becomes an empty list, the 1 becomes true, and a portrait
    // without features is dropped whole.
    const stored = { step: "draw", residueIds: "loop", redrawUsed: 1, portrait: { title: "雾" }, updatedAt };
    await kv.setItem(KEY, JSON.stringify(stored));
    const read = await start().loadChapter7Session();
    expect(read).toMatchObject({ step: "draw", residueIds: [], redrawUsed: true, freeText: "" });
    expect(read).not.toHaveProperty("portrait");
    // Not even JSON, so the ritual begins from the start instead of failing.
    await kv.setItem(KEY, "{");
    expect(await start().loadChapter7Session()).toMatchObject({ step: "intro" });
  });
});

it.each([
  ["event", [], false, "event"],
  // The last view was left by the cross.
  ["event", ["E07"], false, "planted"],
  ["planted", ["E07"], true, "done"],
  ["draw", ["E07"], false, "draw"],
] as const)("knows where the ritual stands: %s, played %j, sown %s", (step, played, isInGarden, standing) => {
  // The drawn act is E07 in each row. Having played it moves the ritual on from "event", but not
  // from "draw".
  const left = { ...session.getChapter7SessionSync(), step, drawnEventId: "E07" };
  expect(standingStep(left, played, isInGarden)).toBe(standing);
});

it("sends nobody to sow where no plot is free", async () => {
  // The plants below have the same seed but were planted before this save, so `isSown` stays false
  // and only the free plots decide.
  await session.saveChapter7Session({ step: "planted", seedId: "calm_seed" });
  const plants = Array.from({ length: 7 }, (_, plotIndex) => ({
    ...{ plotIndex, seedId: "calm_seed", seedLabel: "镇定种子", questId: `${plotIndex}`, vigor: "bloom", wither: 0 },
    ...{ plantedNightDate: "2026-02-01", plantedAt: `2026-02-01T14:00:0${plotIndex}.000Z` },
  })) as GardenPlant[];
  const stands = [];
  // Six plants leave a plot free and the user is sent to sow; the seventh fills the garden and the
  // evening is done.
  for (const count of [6, 7]) {
    await replaceDreamGardenState({ plants: plants.slice(0, count) });
    stands.push(getTonightStep());
  }
  expect(stands).toEqual(["planted", "done"]);
});
