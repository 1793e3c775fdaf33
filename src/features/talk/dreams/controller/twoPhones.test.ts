/*
 * Starts a server for each test and runs whole app instances against it as phones, from the
 * evening a dream mission is sent to the morning its letter is revealed. The first test cuts the
 * network while both phones write the letter, then syncs them and expects one report, one message
 * and one payment. The second makes both storing and sending a claim fail, and expects a later
 * reveal to bring the claim to the server.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, copiesOf, type Disk, startApp } from "@tests/phones";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { StandinSyncPayload } from "@/features/mind/dreams/proxy/standinMerge";

const ANNA = "13800138000";
const EVENING = new Date("2026-03-01T23:30:00+08:00");
const MORNING = new Date("2026-03-02T07:40:00+08:00");

let server: RunningServer;
beforeEach(async () => {
  for (const level of ["warn", "log", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // Only `Date` is faked: timers stay real, so requests and polling go on while the tests jump
  // from evening to morning.
  vi.useFakeTimers({ toFake: ["Date"], now: EVENING });
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  await server.close();
});

async function start(disk?: Disk) {
  const app = await startApp(server, structuredClone(disk));
  // Imported after `startApp` and not at the top of the file, since static imports would give both
  // phones one set of stores.
  const [store, reveal, dispatch, messages, chat, claims] = await Promise.all([
    import("@/features/mind/dreams/proxy/standinStore"),
    import("@/features/mind/dreams/proxy/reveal"),
    import("@/features/mind/dreams/proxy/dispatch"),
    import("./messages"),
    import("@/features/talk/chat/model/chatStore"),
    import("@/features/user/energy/claims"),
  ]);
  return { ...app, ...store, ...reveal, ...dispatch, ...messages, ...chat, ...claims };
}

it("brings two phones of one user the same letter once, though both wrote it without a network", async () => {
  const [first, second] = [await start(), await start()];
  for (const phone of [first, second]) {
    await phone.logIn(ANNA);
    await phone.updatePrivacyConsent({ cloudHealthSync: true });
  }
  await first.createStandinDispatch({ wish: "海边", persona: "cat", risk: "wild" });
  // The order matters: the mission has to be on the server before the second phone asks for it.
  await first.bootstrapSync();
  await second.bootstrapSync();
  expect(second.getActiveStandinMission()).toMatchObject({ wish: "海边", status: "dispatched" });

  vi.setSystemTime(MORNING);
  const offline = vi.spyOn(globalThis, "fetch").mockRejectedValue(new TypeError("offline"));
  for (const phone of [first, second]) {
    await phone.tryRevealPendingReports("off_duty");
    const letter = phone.findWaitingLetter();
    if (letter) await phone.postLetter(letter);
  }
  offline.mockRestore();
  // The first phone goes round twice, because its first turn ends before the second has pushed
  // anything.
  for (const phone of [first, second, first]) {
    await phone.sendClaims();
    await phone.pushAllDomains();
    await phone.bootstrapSync();
  }
  const [cloud] = copiesOf(server, "standin") as StandinSyncPayload[];
  expect(cloud).toMatchObject({
    profile: { totalDispatches: 1, seriesEpisode: 1 },
    missions: [{ status: "choice_pending" }],
    reports: [{ isPosted: true, isRewarded: true }],
  });
  expect(cloud?.reports).toHaveLength(1);
  // The array must match in length too: one energy record holding 11, though two phones claimed
  // for the letter.
  expect(server.store.list("energy").map(({ value }) => value)).toMatchObject([{ balance: 5 + 6 }]);
  for (const phone of [first, second]) {
    expect(phone.standinReports.get()).toEqual(cloud?.reports);
    expect(phone.currentChatMessages().filter(({ standinReport }) => standinReport)).toHaveLength(1);
  }
});

it("pays a letter later whose claim neither a full phone nor the server could take", async () => {
  const phone = await start();
  await phone.logIn(ANNA);
  await phone.createStandinDispatch({ wish: "海边", persona: "cat", risk: "wild" });
  vi.setSystemTime(MORNING);
  const { store } = phone.hardware.storage;
  const { setItem, multiSet } = store;
  let isFull = true;
  // Gives undefined when it lets a write pass, so that `??` below goes on to the real method; a
  // throw becomes a rejected promise there.
  const refuse = (keys: string[]) => {
    if (isFull && keys.some((key) => key.startsWith("@velmo_energy_claims"))) throw new Error("full");
  };
  store.setItem = async (key, text) => refuse([key]) ?? setItem(key, text);
  store.multiSet = async (pairs) => refuse(pairs.map(([key]) => key)) ?? multiSet(pairs);
  server.faults.add({ on: ".* /energy/.*", status: 503 });
  await phone.tryRevealPendingReports("off_duty");
  isFull = false;
  server.faults.clear();
  await phone.tryRevealPendingReports("off_duty");
  const claims = () => server.store.list("claim").map(({ key }) => key);
  // Polled, because the claim may reach the server after the reveal has answered.
  await expect.poll(claims).toContainEqual(expect.stringContaining(":standin_reveal:"));
});
