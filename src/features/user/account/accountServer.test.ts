import { type RunningServer, startServer } from "@server/app";
import { CODE, startApp } from "@tests/phones";
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";

const ANNA = "13800138000";
const BEN = "13900139000";

let server: RunningServer;
for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

beforeEach(async () => {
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
  expect(await bindLoggedInPhone(BEN, CODE, true)).toEqual({ ok: true, status: "merged", phone: BEN });
  expect([(await phone.loadUserProfile()).bio, (await phone.fetchAccountProfile())?.phone]).toEqual(["安娜", BEN]);
});

it("asks the other phone of a deleted account to log in, and finds nothing of it afterwards", async () => {
  const [phone, other] = [await startAs(ANNA), await startAs(ANNA)];
  await phone.edit({ bio: "安娜" });
  await phone.pushDomain("profile");
  expect(await phone.deleteAccount()).toMatchObject({ ok: true });
  expect(await other.fetchAccountProfile()).toBeNull();
  expect([await other.getApiToken(), await other.ensureApiSession()]).toEqual([null, null]);
  expect(await phone.logIn(ANNA)).toMatchObject({ ok: true, isNewUser: true });
  expect((await phone.loadUserProfile()).bio).not.toBe("安娜");
});
