/*
 * Runs the account flows of the app against a server started by the test: joining two accounts,
 * deleting one, losing the answer to a deletion, and the notice about the cloud copy. Each test
 * gets a fresh server with a fixed SMS code, and startAs adds a phone with a logged-in user to it.
 * Faults set on the server and the mocked alert show what the phone keeps and what its user is
 * told. Dynamic imports reach the code of the phone started last, so they have to follow startAs.
 */
import { type RunningServer, startServer } from "@server/app";
import { type App, CODE, startApp } from "@tests/phones";
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";

const ANNA = "13800138000";
const BEN = "13900139000";

/**
 * Vitest lifts vi.mock above the imports, so the function its factory uses must be made by
 * vi.hoisted to exist by then.
 */
const alert = vi.hoisted(() => vi.fn());
vi.mock("@/platform/alert", () => ({ alert }));

let server: RunningServer;
for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

beforeEach(async () => {
  alert.mockReset();
  server = await startServer({ fixedCode: CODE });
});
afterEach(() => server.close());
afterAll(() => vi.restoreAllMocks());

async function startAs(number: string) {
  const app = await startApp(server);
  await app.logIn(number);
  return app;
}

it("makes one account of two when its user confirms that, and keeps his own data", async () => {
  const other = await startAs(BEN);
  await other.edit({ bio: "本" });
  await other.pushDomain("profile");
  const phone = await startAs(ANNA);
  await phone.edit({ bio: "安娜" });
  // The code of the phone that was started last.
  const { bindLoggedInPhone, requestLoginSmsCode } = await import("./loginActions");
  await requestLoginSmsCode(BEN);
  expect(await bindLoggedInPhone(BEN, CODE)).toMatchObject({
    needsMerge: true,
    otherAccount: { phoneMasked: "139****9000" },
  });
  // The same code again, now with the confirmation as third argument; without it the call only
  // reported the other account.
  expect(await bindLoggedInPhone(BEN, CODE, true)).toEqual({ ok: true, status: "merged", phone: BEN });
  // BEN's account had its own bio on the server, so "安娜" shows that the confirming phone's data
  // win, while the joined account goes by BEN's number.
  expect([(await phone.loadUserProfile()).bio, (await phone.fetchAccountProfile())?.phone]).toEqual(["安娜", BEN]);
});

it("asks the other phone of a deleted account to log in, and finds nothing of it afterwards", async () => {
  const [phone, other] = [await startAs(ANNA), await startAs(ANNA)];
  await phone.edit({ bio: "安娜" });
  await phone.pushDomain("profile");
  expect(await phone.deleteAccount()).toMatchObject({ ok: true });
  expect(await other.fetchAccountProfile()).toBeNull();
  expect([await other.getApiToken(), await other.ensureApiSession()]).toEqual([null, null]);
  // isNewUser tells that the number got a new account instead of the deleted one.
  expect(await phone.logIn(ANNA)).toMatchObject({ ok: true, isNewUser: true });
  expect((await phone.loadUserProfile()).bio).not.toBe("安娜");
});

it("leaves no picture on the phone that was picked or made for sharing", async () => {
  const phone = await startAs(ANNA);
  const cache = "file:///phone/cache/";
  const picked = "0A7D1C52-93D1-4E36-A6E5-0B9E2F1D4C11.jpg";
  const pictures = [
    `ImagePicker/${picked}`,
    picked,
    "velmo_last_night_1766500000000.png",
    "social-1766500000000-1.jpeg",
  ];
  phone.hardware.disk.mount();
  phone.hardware.disk.makeFolder(`${cache}ImagePicker/`);
  // sound.mp3 is the counter-example: it lies in the same cache and must outlive the deletion.
  for (const name of [...pictures, "sound.mp3"]) phone.hardware.disk.write(cache + name, new Uint8Array(1));
  expect(await phone.deleteAccount()).toEqual(GONE);
  const left = ["", "ImagePicker/"].flatMap((folder) => phone.hardware.disk.list(cache + folder));
  // Only names with a dot count as files, which drops the ImagePicker folder should it be listed
  // itself.
  expect(left.filter((name) => name.includes("."))).toEqual(["sound.mp3"]);
});

const DELETE = "POST /auth/account/delete";
const GONE = { ok: true, message: "账号已注销，云端与本机数据已按隐私政策处理" };

// Each row gives what the user does next, what that call answers and which alerts appear. Who asks
// for the deletion again gets the text as his answer, so he sees no alert.
it.each([
  ["asks for it again", (phone: App) => phone.deleteAccount(), GONE, []],
  ["only goes on", (phone: App) => phone.bootstrapSync(), undefined, [["已注销", GONE.message]]],
  [
    "looks into the shop, which is open to everybody, and goes on",
    async (phone: App) => {
      const { fetchShopProducts } = await import("@/features/play/shop/shopClient");
      expect(await fetchShopProducts()).not.toBeNull();
      return phone.bootstrapSync();
    },
    undefined,
    [["已注销", GONE.message]],
  ],
])("ends a deletion whose answer was lost when its user %s", async (_name, goOn, answer, told) => {
  const phone = await startAs(ANNA);
  await phone.edit({ bio: "安娜" });
  // The server deletes the account but the phone never hears of it, so at first the phone reports
  // a failure and keeps the bio.
  server.faults.add({ on: DELETE, how: "cut", times: 1 });
  expect(await phone.deleteAccount()).toMatchObject({ ok: false });
  expect((await phone.loadUserProfile()).bio).toBe("安娜");
  expect(await goOn(phone)).toEqual(answer);
  // Polled because a refused token starts the clearing without waiting for it: goOn may return
  // before the data are gone.
  await expect.poll(async () => (await phone.loadUserProfile()).bio).not.toBe("安娜");
  await expect.poll(() => phone.kv.getItem("sleep_api_last_user_id")).toBeNull();
  await expect.poll(() => alert.mock.calls).toEqual(told);
});

it("keeps the data of an account that has answered since, though its session then ends", async () => {
  const phone = await startAs(ANNA);
  await phone.edit({ bio: "安娜" });
  server.faults.add({ on: DELETE, status: 503, times: 1 });
  expect(await phone.deleteAccount()).toMatchObject({ ok: false });
  // The server answers for the account here, which shows that it still lives. The 401 that follows
  // must then not count as proof of a finished deletion.
  await phone.bootstrapSync();
  server.faults.add({ on: ".*", status: 401, body: { error: "unauthorized" } });
  expect(await phone.deleteAccount()).toEqual({ ok: false, message: "登录已过期，请重新登录后再注销账号" });
  expect((await phone.loadUserProfile()).bio).toBe("安娜");
});

it("tells who never decided about the cloud, once on each phone and not after an alarm, that it doesn't keep his nights", async () => {
  alert.mockImplementation((_title, _message, [button]) => button.onPress());
  const tell = async () => (await import("@/features/user/sync/cloudCopyNotice")).tellOfCloudCopy();
  const phone = await startAs(ANNA);
  const { registerAlarmMemory } = await import("@/core/quiet");
  // Quiet lasts until a second from now, which holds the notice back; the 0 set later lies in the
  // past and lets it through.
  const quietUntil = vi.fn(() => Date.now() + 1000);
  registerAlarmMemory({ load: async () => undefined, quietUntil });
  await tell();
  expect(alert).not.toHaveBeenCalled();
  quietUntil.mockReturnValue(0);
  await tell();
  await tell();
  await startAs(ANNA);
  await tell();
  // Two titles from four calls: the first came too soon after an alarm, the third repeated the
  // notice on the same phone.
  expect(alert.mock.calls.map(([title]) => title)).toEqual(["睡眠记录没有存到云端", "睡眠记录没有存到云端"]);
  await phone.updatePrivacyConsent({ cloudHealthSync: false });
  await phone.pushDomain("privacy_consent");
  await startAs(ANNA);
  await tell();
  // Still two: the third phone's user has decided, and that decision was pushed from the first
  // phone.
  expect(alert).toHaveBeenCalledTimes(2);
});
