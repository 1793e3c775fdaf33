/*
 * These tests take the pet's invitations from the pure choice in the rules, through the stored
 * record that limits speaking, to the context gathered from the garden and sleep stores. The
 * choice and the budget get their instants as arguments; the tests that read the current time fake
 * the clock first and import the modules afterwards. Nothing here empties the stores between
 * tests, so each test works on dates or data that the earlier ones do not disturb.
 */
import { storedRingNight as ringNight } from "@tests/kits/nights";
import { afterEach, expect, it, vi } from "vitest";
import { type PetInvite, type PetInviteContext, petInviteDayKey, resolvePetInvite } from "./rules";

/**
 * The offset is written out, so the instants are the same on any machine. The day goes in unpadded
 * and must have two digits.
 */
const at = (time: string, day = 10) => Date.parse(`2026-03-${day}T${time}:00+08:00`);
afterEach(() => void vi.useRealTimers());

/**
 * Noon lies outside all the time windows, and nothing else is pending, so this context alone
 * yields no invitation. A row below changes only what it names.
 */
const QUIET: PetInviteContext = {
  now: at("12:00"),
  chapter7Step: "intro",
  canHarvest: false,
  hasWither: false,
  unusedSeedCount: 0,
  emptyPlots: 7,
  morningCheckInDone: false,
  hasUnreadInbox: false,
};

// The times stand on both sides of each edge: 01:59 still invites to the ritual, 02:00 does not.
// The garden rows at 20:00 also lie in the ritual's window, which shows that the garden goes
// first.
it.each<[string, Partial<PetInviteContext>, PetInvite["id"] | undefined, PetInvite["action"]?]>([
  ["12:00", {}, undefined],
  ["12:00", { chapter7Step: "draw", canHarvest: true }, "ritual_resume", "chapter7"],
  ["12:00", { chapter7Step: "planted" }, "ritual_resume", "garden"],
  ["20:00", { canHarvest: true, hasWither: true }, "garden_harvest", "garden"],
  ["20:00", { hasWither: true }, "garden_wither", "garden"],
  ["20:00", { chapter7Step: "done", unusedSeedCount: 1 }, "seed_unplanted", "garden"],
  ["20:00", { chapter7Step: "done", unusedSeedCount: 1, emptyPlots: 0, hasUnreadInbox: true }, "inbox_unread", "inbox"],
  ["18:59", {}, undefined],
  ["01:59", {}, "ritual_start", "chapter7"],
  ["02:00", {}, undefined],
  ["05:00", {}, "morning_checkin", "morning_checkin"],
  ["10:59", { morningCheckInDone: true }, undefined],
  ["18:00", { lastNightScore: 59 }, "last_night_rough", "report"],
  ["18:00", { lastNightScore: 60 }, undefined],
])("at %s, with %o, invites to %s", (time, context, id, action) => {
  const invite = resolvePetInvite({ ...QUIET, now: at(time), ...context });
  expect([invite?.id, invite?.action]).toEqual([id, action]);
});

it("invites nobody to play who spoke of danger within the last two hours", async () => {
  // Only Date is faked; real timers and promises keep running, so the imports and stores can
  // finish.
  vi.useFakeTimers({ now: at("20:00"), toFake: ["Date"] });
  const { readCurrentPetInvite } = await import("./currentInvite");
  const { closeDanger } = await import("@/features/talk/chat/routing/alarmCard");
  const { hearDanger } = await import("@/features/talk/chat/routing/dangerEar");
  expect((await readCurrentPetInvite())?.id).toBe("ritual_start");
  hearDanger("我不想活了");
  // Closing the card does not lift the silence. It ends with time: 22:01 is 121 minutes after the
  // words were heard.
  closeDanger();
  expect(await readCurrentPetInvite()).toBeNull();
  vi.setSystemTime(at("22:01"));
  expect((await readCurrentPetInvite())?.id).toBe("ritual_start");
});

it("speaks twice an evening, three hours apart, of another thing each time, also when asked twice at once", async () => {
  expect([at("16:59"), at("17:00"), at("08:00", 11)].map(petInviteDayKey)).toEqual([
    "2026-03-09",
    "2026-03-10",
    "2026-03-10",
  ]);
  const { trySpeakPetInvite } = await import("./speakRecord");
  // The budget looks only at the id and the time, so text and action can be the same for all.
  const speak = (id: PetInvite["id"], time: string, day?: number) =>
    trySpeakPetInvite({ id, text: "", action: "garden" }, at(time, day));
  // The second call finds the first one already counted, with a gap of zero, and is refused.
  expect(await Promise.all([speak("garden_wither", "17:30"), speak("ritual_start", "17:30")])).toEqual([true, false]);
  // 20:29 is one minute short of three hours after 17:30. At 20:30 the gap suffices, but the
  // withering plant was already spoken of.
  expect(await speak("ritual_start", "20:29")).toBe(false);
  expect(await speak("garden_wither", "20:30")).toBe(false);
  expect(await speak("ritual_start", "20:30")).toBe(true);
  // This morning still belongs to the evening of the 10th, whose two invitations are used up. Noon
  // on the 12th has a fresh budget but is a quiet hour.
  expect(await speak("morning_checkin", "08:00", 11)).toBe(false);
  expect(await speak("inbox_unread", "12:00", 12)).toBe(false);
  expect(await speak("inbox_unread", "17:00", 12)).toBe(true);
});

it("speaks of dew only where the garden will give some", async () => {
  vi.useFakeTimers({ now: at("19:30"), toFake: ["Date"] });
  const { collectPetInviteContext } = await import("./currentInvite");
  const { replaceDreamGardenState } = await import("@/features/play/garden/store/dreamGarden");
  const { upsertSleepNight } = await import("@/features/nights/sleep/nightStore");
  const plant = { plotIndex: 0, seedId: "calm_seed", seedLabel: "镇定种子", questId: "event:E01", wither: 0 };
  const sown = { plantedNightDate: "2026-03-01", plantedAt: "2026-03-01T14:00:00.000Z" };
  await replaceDreamGardenState({ plants: [{ ...plant, ...sown, vigor: "bloom" }] });
  // It was in bloom, but nothing is known of last night.
  expect(await collectPetInviteContext()).toMatchObject({ canHarvest: false, hasWither: false, emptyPlots: 6 });
  await upsertSleepNight({
    nightDate: "2026-03-10",
    primarySource: "device_sleep",
    score: 88,
    durationMinutes: 460,
    deepMinutes: 100,
    lightMinutes: 260,
    remMinutes: 100,
  });
  // The same plant can be harvested once last night has a score; the only thing that changed is
  // the stored night.
  expect(await collectPetInviteContext()).toMatchObject({ canHarvest: true, hasWither: false, lastNightScore: 88 });
});

it("asks after the night no more where a ring has told a week of them, and the user none", async () => {
  vi.useFakeTimers({ now: at("07:40", 20), toFake: ["Date"] });
  const { collectPetInviteContext } = await import("./currentInvite");
  const { upsertSleepNight } = await import("@/features/nights/sleep/nightStore");
  const isAsked = async () => !(await collectPetInviteContext()).morningCheckInDone;
  expect(await isAsked()).toBe(true);
  // Seven nights up to the day before the faked 20th, stored one after another. A single check-in
  // among them, added below to the 19th, brings the question back.
  for (const day of [13, 14, 15, 16, 17, 18, 19]) await upsertSleepNight(ringNight(`2026-03-${day}`));
  expect(await isAsked()).toBe(false);
  await upsertSleepNight(ringNight("2026-03-19", { checkInAt: "2026-03-19T00:00:00.000Z" }));
  expect(await isAsked()).toBe(true);
});
