import { phone } from "@simulator/phone";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { ResetPhase } from "@/core/feature";
import { asText } from "@/core/read";
import { createStoredFamily } from "@/core/storedFamily";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { secureStorage } from "@/platform/secureStore";
import { shouldResetForAccountSwitch } from "./accountKeys";
import { resetLocalAccountData, setResetSteps } from "./accountReset";
import { noteDeletedOwner } from "./deletedOwners";
import { consumeSkipSyncPushAfterAccountReset, isAccountDataResetting } from "./markers";

const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
const notes = createStoredState<string[]>({
  key: "testNotes",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => stored as string[],
});

const KEPT = [
  "sleep_device_id",
  "sleep_push_token",
  "sleep_api_last_user_id",
  "@velmo_account_entry_v1",
  "@velmo_privacy_consent_v1",
  "@velmo_legal_consent_v1",
  "@velmo_debug_device_lock",
  "@velmo_sleep_experiments:v2:user:a",
  "lastConnectedMac",
  "vl_device_reading_preferences_v1",
];
const REMOVED = [
  "@velmo_dreamDiary",
  "@sleep_app/task_runtime_v3",
  "report-insight:v3:x",
  "lastMeasureVitals:ring:AA",
  "userDevices.unreadable",
  "shop_mvp_v1",
];

/** Steps that write down when they ran, and whether sync was held back then. */
function watchSteps(failing: Partial<Record<ResetPhase, number>> = {}) {
  const seen: string[] = [];
  const left = { ...failing };
  let isHeld = false;
  setResetSteps(
    (["stop", "clear", "forget"] as const).map((phase) => ({
      name: phase,
      phase,
      run() {
        seen.push(`${phase}${isHeld && isAccountDataResetting() ? "" : " unguarded"}`);
        left[phase] = (left[phase] ?? 0) - 1;
        if (left[phase] >= 0) throw new Error(`${phase} fails`);
      },
    })),
    async (task) => {
      isHeld = true;
      return task().finally(() => {
        isHeld = false;
      });
    },
  );
  return seen;
}

beforeEach(() => kv.multiSet([...KEPT, ...REMOVED].map((key) => [key, "x"])));
afterEach(() => {
  phone.storage.faults.reads = false;
  phone.secure.faults.writes = false;
  warn.mockClear();
});

describe("account reset", () => {
  it("removes what an account left and nothing else, also what is being written at that moment", async () => {
    const seen = watchSteps();
    const writing = notes.change(() => ["secret"]);
    expect(await resetLocalAccountData()).toBe(true);
    await writing;
    expect((await kv.getAllKeys()).sort()).toEqual([...KEPT].sort());
    expect([notes.get(), await notes.load()]).toEqual([[], []]);
    expect(seen).toEqual(["stop", "clear", "forget"]);
    expect([isAccountDataResetting(), consumeSkipSyncPushAfterAccountReset()]).toEqual([false, true]);
  });

  it.each([
    [{ stop: 1 }, true, ["stop", "clear", "forget"]],
    [{ clear: 1 }, true, ["stop", "clear", "clear", "forget"]],
    [{ clear: 2 }, false, ["stop", "clear", "clear"]],
    [{ forget: 1 }, true, ["stop", "clear", "forget"]],
  ])("tries once more when a step fails: %o", async (failing, isDone, order) => {
    const seen = watchSteps(failing);
    expect(await resetLocalAccountData()).toBe(isDone);
    expect(seen).toEqual(order);
    expect(warn).toHaveBeenCalled();
    expect(isAccountDataResetting()).toBe(false);
  });

  it("says so when the phone's keys can't be read", async () => {
    watchSteps();
    phone.storage.faults.reads = true;
    expect(await resetLocalAccountData()).toBe(false);
  });
});

describe("stores of one device or one owner each", () => {
  const text = { empty: () => "", decode: asText };
  const readings = createStoredFamily({ ...text, prefix: "testReadings:", follows: "account", storage: kv });
  const plans = createStoredFamily({
    ...text,
    prefix: "@velmo_cbti_plan_v2:",
    follows: "owner",
    storage: secureStorage,
  });
  const storedPlans = () =>
    Promise.all(
      ["a", "b"].map((user) => {
        plans(user).forget();
        return plans(user).load();
      }),
    );

  it("lose a device's readings at the switch, also those of an earlier run, and no owner's data", async () => {
    await kv.multiSet([
      ["testReadings:ring:AA", '"97"'],
      ["testReadings:ring:AA.unreadable", "{"],
    ]);
    await readings("ring:BB").change(() => "98");
    await plans("a").change(() => "week 3");
    phone.secure.faults.writes = true;
    await plans("b").change(() => "week 1");
    expect(await resetLocalAccountData()).toBe(true);
    expect((await kv.getAllKeys()).filter((key) => key.startsWith("testReadings"))).toEqual([]);
    expect([readings("ring:AA").get(), readings("ring:BB").get()]).toEqual(["", ""]);
    expect(await storedPlans()).toEqual(["week 3", "week 1"]);
  });

  it("lose an owner's data once he deletes his account, at the latest with the next reset", async () => {
    await plans("a").change(() => "week 3");
    await plans("b").change(() => "week 1");
    phone.secure.faults.writes = true;
    await noteDeletedOwner("user:a");
    const writing = plans("a").change(() => "week 4");
    expect([await resetLocalAccountData(), await writing]).toEqual([false, true]);
    phone.secure.faults.writes = false;
    expect(await resetLocalAccountData()).toBe(true);
    expect(await storedPlans()).toEqual(["", "week 1"]);
    await plans("a").change(() => "he is back");
    expect([await resetLocalAccountData(), ...(await storedPlans())]).toEqual([true, "he is back", "week 1"]);
  });
});

it.each([
  [{ nextUserId: null, lastUserId: "a" }, false],
  [{ nextUserId: "b", lastUserId: "a" }, true],
  [{ nextUserId: "a", lastUserId: "a" }, false],
  [{ nextUserId: "b", previousSessionType: "user", previousSessionId: "a" }, true],
  [{ nextUserId: "b", previousSessionType: "guest", previousSessionId: "g" }, false],
] as const)("takes %o for a switch of accounts: %s", (question, isSwitch) => {
  const nobody = { lastUserId: null, previousSessionType: null, previousSessionId: null };
  expect(shouldResetForAccountSwitch({ ...nobody, ...question })).toBe(isSwitch);
});

it("removes old insights once in a run, and again after a failure", async () => {
  const { removeLegacySleepInsightCaches } = await import("./legacyInsightCaches");
  const listing = vi.spyOn(kv, "getAllKeys");
  phone.storage.faults.reads = true;
  await removeLegacySleepInsightCaches();
  phone.storage.faults.reads = false;
  await Promise.all([removeLegacySleepInsightCaches(), removeLegacySleepInsightCaches()]);
  await removeLegacySleepInsightCaches();
  expect(listing).toHaveBeenCalledTimes(2);
  expect(await kv.getItem("report-insight:v3:x")).toBeNull();
});
