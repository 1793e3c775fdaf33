import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { SleepNight } from "@/features/sleep/types";
import { type RunningServer, startServer } from "../../server/app";

const ANNA = "13800138000";
const BEN = "13900139000";
const CODE = "246810";
type Disk = Map<string, Map<string, string>>;

let server: RunningServer;
vi.spyOn(console, "warn").mockImplementation(() => {});
vi.spyOn(console, "info").mockImplementation(() => {});
vi.spyOn(console, "log").mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
});
afterEach(() => server.close());
afterAll(() => vi.restoreAllMocks());

/** Starts the app on a phone's disk: a new one, or one that it was killed on. */
async function startApp(disk: Disk = new Map()) {
  vi.resetModules();
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", server.url);
  (globalThis as { phoneDisk?: Disk }).phoneDisk = disk;
  await import("./wiring");
  const [account, operations, sync, push, profile, devices, consent, nights] = await Promise.all([
    import("@/features/account/loginActions"),
    import("@/features/account/accountOperations"),
    import("@/features/sync/syncService"),
    import("@/features/sync/push"),
    import("@/features/profile/profileStore"),
    import("@/features/devices/userDevices"),
    import("@/features/consent/consentStore"),
    import("@/features/sleep/nightStore"),
  ]);
  return {
    disk,
    ...operations,
    ...sync,
    ...push,
    ...profile,
    ...devices,
    ...consent,
    ...nights,
    async logIn(phone: string) {
      await account.requestLoginSmsCode(phone);
      return account.loginWithPhoneSms(phone, CODE);
    },
    names: async () => (await devices.getUserDevices()).map(({ deviceId }) => deviceId).sort(),
  };
}

const today = new Date();
const nightDate = (daysAgo: number) =>
  new Date(today.getTime() - daysAgo * 86_400_000).toLocaleDateString("sv", { timeZone: "Asia/Shanghai" });
const night = (daysAgo: number): Partial<SleepNight> => ({
  nightDate: nightDate(daysAgo),
  durationMinutes: 420,
  primarySource: "device_sleep",
});

describe("one account on two phones", () => {
  it("keeps what both added while they were offline", async () => {
    const first = await startApp();
    await first.logIn(ANNA);
    await first.updatePrivacyConsent({ cloudHealthSync: true });
    await first.pushAllDomains();
    await first.addUserDevice({ adapterId: "coolwear-necklace", deviceId: "N1" });

    const second = await startApp();
    await second.logIn(ANNA);
    await second.addUserDevice({ adapterId: "snore-pillow", deviceId: "AA01" });
    await second.bootstrapSync();

    const again = await startApp(first.disk);
    await again.bootstrapSync();
    expect(await again.names()).toEqual(["AA01", "N1"]);
    const last = await startApp(second.disk);
    await last.bootstrapSync();
    expect(await last.names()).toEqual(["AA01", "N1"]);
  });

  it("sends what was saved just before the app was killed, and does not lay the older copy over it", async () => {
    const phone = await startApp();
    await phone.logIn(ANNA);
    await phone.pushAllDomains();
    await phone.saveUserProfile({ ...(await phone.loadUserProfile()), bio: "最后一句" });
    const again = await startApp(phone.disk);
    await again.bootstrapSync();
    expect((await again.loadUserProfile()).bio).toBe("最后一句");
    const other = await startApp();
    await other.logIn(ANNA);
    expect((await other.loadUserProfile()).bio).toBe("最后一句");
  });

  it("joins the histories when the cloud is allowed late, instead of sending the short one over the long one", async () => {
    const old = await startApp();
    await old.logIn(ANNA);
    await old.updatePrivacyConsent({ cloudHealthSync: true });
    for (const daysAgo of [5, 4, 3]) await old.upsertSleepNight(night(daysAgo));
    await old.pushDomain("sleep_nights");
    await old.updatePrivacyConsent({ cloudHealthSync: false });

    const fresh = await startApp();
    await fresh.logIn(ANNA);
    await fresh.upsertSleepNight(night(1));
    expect(fresh.getSleepNightsSync()).toHaveLength(1);
    await fresh.updatePrivacyConsent({ cloudHealthSync: true });
    await fresh.pushDomain("sleep_nights");
    expect(fresh.getSleepNightsSync()).toHaveLength(4);
    const stored = server.store.list<{ domain: string; data: unknown[] }>("domain", "user:");
    expect(stored.find(({ value }) => value.domain === "sleep_nights")?.value.data).toHaveLength(4);
  });

  it("goes on after a broken copy of one domain, and leaves that domain as it is", async () => {
    const phone = await startApp();
    await phone.logIn(ANNA);
    await phone.saveUserProfile({ ...(await phone.loadUserProfile()), nickname: "小夜" });
    await phone.pushAllDomains();
    for (const { key, value } of server.store.list<{ domain: string }>("domain")) {
      if (value.domain === "profile") server.store.set("domain", key, { ...value, data: "broken", version: 99 });
    }
    await phone.bootstrapSync();
    expect((await phone.loadUserProfile()).nickname).toBe("小夜");
  });
});

describe("two accounts on one phone", () => {
  it("leaves nothing of the first to the second, not even from a push that was under way", async () => {
    const phone = await startApp();
    await phone.logIn(ANNA);
    await phone.saveUserProfile({ ...(await phone.loadUserProfile()), nickname: "小夜" });
    server.faults.add({ on: "PUT /sync/profile", times: 1, delayMs: 300 });
    const slow = phone.pushDomain("profile");
    await phone.logoutAccount();
    await phone.logIn(BEN);
    await slow;
    await phone.pushAllDomains();
    expect((await phone.loadUserProfile()).nickname).toBe("Velmo用户");
    expect(JSON.stringify([...phone.disk.values()].map((texts) => [...texts]))).not.toContain("小夜");
  });

  it("does not let the second in while the first one's data can't be removed", async () => {
    const phone = await startApp();
    await phone.logIn(ANNA);
    await phone.logoutAccount();
    const { phone: hardware } = await import("@simulator/phone");
    hardware.storage.faults.writes = true;
    expect(await phone.logIn(BEN)).toEqual({ ok: false, message: "登录失败" });
    hardware.storage.faults.writes = false;
    expect((await phone.logIn(BEN)).ok).toBe(true);
  });
});
