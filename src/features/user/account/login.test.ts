/*
 * Tests what a login does on a phone that may hold a guest's or another user's data: what is
 * merged, kept or removed, and who is in when a step fails or something overtakes it. Tests start
 * their phones with startPhone, pass in replacements for the login's hooks and script the server's
 * answers by method and path. The last of the three values of owners() is the remembered user. The
 * tests after the two groups cover messages, the time limit and the checks of what was typed.
 */
import { type Disk, json, startPhone, type TestPhone, tokenOf } from "@tests/kits/accountPhone";
import { afterEach, describe, expect, it, vi } from "vitest";

const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
// mockClear forgets the calls but keeps the silent implementation.
afterEach(() => warn.mockClear());

const FAILED = { ok: false, message: "登录失败" };

describe("whose data waits on the phone when a user logs in", () => {
  // "before" is the kind of session stored, "last" the remembered user and "next" who logs in.
  // With last a and next b, a's data must go: reset, consent, reminders. With last a and next a
  // nothing happens. In the last row nobody is remembered, yet a's stored session alone is enough
  // to cause the reset.
  it.each([
    { before: "guest", last: null, next: "a", does: ["unsent", "merge"] },
    { before: null, last: null, next: "a", does: [] },
    { before: null, last: "a", next: "a", does: [] },
    { before: null, last: "a", next: "b", does: ["reset", "consent", "reminders"] },
    { before: "guest", last: "a", next: "a", does: ["unsent", "merge"] },
    { before: "user", last: "a", next: "a", does: [] },
    { before: "user", last: "a", next: "b", does: ["reset", "consent", "reminders"] },
    { before: "user", last: null, next: "b", does: ["reset", "consent", "reminders"] },
  ] as const)("$before, remembered $last, now $next: $does", async ({ before, last, next, does }) => {
    const done: string[] = [];
    const note = (name: string) => async () => void done.push(name);
    const phone = await startPhone({
      // push answers the new length, so the comparison is true and reports a successful reset.
      resetLocalAccountData: async () => done.push("reset") > 0,
      resetCloudConsentForAccountSwitch: note("consent"),
      clearCbtiNotifications: note("reminders"),
      pushUnsent: note("unsent"),
    });
    const guest = tokenOf("guest", "a");
    if (before) await phone.storeSession(before === "guest" ? guest : tokenOf("user", "a"), before);
    if (last) await phone.rememberLastUserId(last);
    phone.scripts["POST /auth/merge-guest"] = ({ token, body }) => {
      done.push("merge");
      expect([token, body]).toEqual([expect.stringContaining("head."), { guestToken: guest }]);
      // The merge fails on purpose: the login below must answer ok all the same.
      return json({}, 500);
    };
    expect(await phone.logInAs(next)).toEqual({ ok: true, isNewUser: false });
    // The order counts as well: a guest's unsent data go out before the merge, and the reset comes
    // before the consent.
    expect([done, await phone.owners()]).toEqual([does, [`user:${next}`, `user:${next}`, next]]);
  });

  it("keeps the guest until his data on the server has been carried over", async () => {
    const phone = await startPhone();
    const guestToken = tokenOf("guest", "g");
    await phone.storeSession(guestToken, "guest");
    const merges = () => phone.sent.filter(({ call }) => call === "POST /auth/merge-guest").map(({ body }) => body);
    // Rejects as fetch does without a network, so the guest has to stay noted after the login.
    phone.scripts["POST /auth/merge-guest"] = () => Promise.reject(new TypeError());
    expect((await phone.logInAs("a")).ok).toBe(true);
    phone.scripts["POST /auth/merge-guest"] = () => json({ ok: true });
    // This guest became a, not b, so an entry as b sends nothing and the count stays at one.
    await phone.mergeWaitingGuests(tokenOf("user", "b"));
    expect(merges()).toEqual([{ guestToken }]);
    // Of the two entries only the first sends a request: its success takes the guest off the list.
    // With the failed one from the login that makes two.
    for (let entries = 0; entries < 2; entries++) await phone.mergeWaitingGuests(tokenOf("user", "a"));
    expect(merges()).toEqual([{ guestToken }, { guestToken }]);
  });

  it("asks before another user's data goes, and leaves the phone as it was when it is to stay", async () => {
    const confirmRemoval = vi.fn(async () => false);
    const resetLocalAccountData = vi.fn(async () => true);
    const phone = await startPhone({ confirmRemoval, resetLocalAccountData });
    await phone.logInAs("a");
    await phone.logoutAccount();
    // A copy, since the phone goes on working with its own disk; comparing that with itself would
    // prove nothing.
    const disk = structuredClone(phone.disk);
    expect(await phone.logInAs("b")).toMatchObject({ ok: false, isCancelled: true });
    // Two taps at once share one run, so "guest" is asked about once and both get the same answer.
    expect(await Promise.all([phone.enterGuestMode(), phone.enterGuestMode()])).toEqual([false, false]);
    expect([phone.disk, confirmRemoval.mock.calls]).toEqual([disk, [["user"], ["guest"]]]);
    expect(resetLocalAccountData).not.toHaveBeenCalled();

    expect(await phone.logInAs("a")).toMatchObject({ ok: true });
    confirmRemoval.mockResolvedValue(true);
    expect(await phone.logInAs("b")).toMatchObject({ ok: true });
    // Three questions: b's first try, the guest mode and b's second try. The return of a in
    // between asks nothing, and only the confirmed login resets.
    expect([confirmRemoval, resetLocalAccountData].map((step) => step.mock.calls.length)).toEqual([3, 1]);
  });

  it("lets nobody in while the former user's data can't be removed", async () => {
    const phone = await startPhone({ resetLocalAccountData: async () => false });
    await phone.storeSession(tokenOf("user", "a"), "user");
    // The failed reset stops the login before b takes over: the stored session is still a's and b
    // is not remembered.
    expect([await phone.logInAs("b"), await phone.owners()]).toEqual([FAILED, ["user:a", undefined, null]]);
    // With reads failing, the phone can't tell whose data it holds, so even a is kept out.
    phone.hardware.storage.faults.reads = true;
    expect(await phone.finalizeUserLogin(tokenOf("user", "a"), { token: null, type: null })).toBe(false);
  });

  it("lets nobody in while it can't be noted whose phone it is now", async () => {
    const phone = await startPhone({ resetLocalAccountData: async () => true });
    await phone.rememberLastUserId("a");
    // The reset succeeds here, so what fails is noting the new owner. No token may stay behind, or
    // b would be in on a phone still noted as a's.
    phone.hardware.storage.faults.writes = true;
    expect([await phone.logInAs("b"), await phone.getApiToken()]).toEqual([FAILED, null]);
    phone.hardware.storage.faults.writes = false;
    expect([(await phone.logInAs("b")).ok, await phone.getLastUserId()]).toEqual([true, "b"]);
  });

  it("has him in, and out again, though his own data filled the phone", async () => {
    const phone = await startPhone({
      async bootstrapSync() {
        // Writes to this store fail from his first sync on, so the rest of the login, the gate and
        // the logout must manage without them.
        vi.spyOn(phone.hardware.storage.store, "setItem").mockRejectedValue(new Error("full"));
      },
    });
    phone.scripts["POST /auth/sms/login"] = () => json({ token: tokenOf("user", "a") });
    expect(await phone.loginWithPhoneSms("13800138000", "246810")).toMatchObject({ ok: true });
    expect(await phone.shouldShowLoginGate()).toBe(false);
    await phone.logoutAccount();
    expect([await phone.getApiToken(), await phone.shouldShowLoginGate()]).toEqual([null, true]);
  });

  it("has him in where only his session still found room", async () => {
    const phone = await startPhone();
    // Only the ordinary store is full; the secure one, which holds the token, still takes writes.
    // Nobody else is remembered on this phone, unlike where a's note couldn't be replaced.
    vi.spyOn(phone.hardware.storage.store, "setItem").mockRejectedValue(new Error("full"));
    expect([(await phone.logInAs("a")).ok, await phone.shouldShowLoginGate()]).toEqual([true, false]);
  });

  it("knows the new user when the app is killed right after his token was written", async () => {
    const phone = await startPhone();
    await phone.rememberLastUserId("a");
    const { store } = phone.hardware.secure;
    // Held before the spy takes its place, so the real write still happens.
    const write = store.setItem;
    let disk: Disk = new Map();
    // Copies the disk right after each secure write, and the latest copy wins. A second phone
    // started from it stands for the app after the kill, without anything the login wrote later.
    vi.spyOn(store, "setItem").mockImplementation(async (...entry) => {
      await write(...entry);
      disk = structuredClone(phone.disk);
    });
    await phone.logInAs("b");
    const again = await startPhone({}, disk);
    // The new start must go on with the stored token and know b as the last user, although a was
    // remembered before the login.
    expect([await again.ensureApiSession(), await again.owners()]).toEqual([
      await again.getApiToken(),
      ["user:b", "user:b", "b"],
    ]);
  });
});

describe("a login that is overtaken", () => {
  /** Logs in as b over a's data, while `happen` comes in between at the given step. */
  async function overtake(step: string, happen: (phone: TestPhone) => Promise<unknown>) {
    // Makes a hook that runs `happen` only if it bears the name of the chosen step. It answers
    // true, so the hook itself gives the login no reason to stop.
    const isAt = (name: string) => async () => {
      if (name === step) await happen(phone);
      return true;
    };
    const phone: TestPhone = await startPhone({
      resetLocalAccountData: isAt("reset"),
      resetCloudConsentForAccountSwitch: async () => void (await isAt("consent")()),
      mergeAuthProfileIntoLocal: async () => void (await isAt("profile")()),
      pullBootstrap: isAt("pull"),
    });
    await phone.rememberLastUserId("a");
    // The profile request is a step as well: here the interruption falls between the request and
    // its answer.
    phone.scripts["GET /auth/me"] = async () => {
      await isAt("request")();
      return json({ profile: { userId: "b", nickname: "小夜" } });
    };
    return { phone, outcome: await phone.logInAs("b") };
  }

  it.each(["reset", "consent", "request", "profile", "pull"])(
    "by a logout during the %s leaves nobody in",
    async (step) => {
      const { phone, outcome } = await overtake(step, (app) => app.logoutAccount());
      // expect.anything() takes any remembered user but not null: whoever it is by this step, the
      // phone must still know that somebody's data may be on it.
      expect([outcome, await phone.owners()]).toEqual([FAILED, [null, undefined, expect.anything()]]);
      // If isLoggingIn stayed true, captureApiVoiceSession would go on answering null.
      expect([await phone.ensureApiSession(), phone.sessionState.isLoggingIn]).toEqual([null, false]);
    },
  );

  it("by a ban in the middle shows the login again", async () => {
    const { phone, outcome } = await overtake("pull", async (app) => {
      // A call that has no part in the login brings the ban, since any request of the user may be
      // the one that meets it.
      app.scripts["GET /x"] = () => json({ error: "user_banned" }, 403);
      expect(await app.callServer({ path: "/x", access: "user" })).toMatchObject({ error: "user_banned" });
    });
    // "pending" is neither "user" nor "guest", so without a user's session shouldShowLoginGate
    // answers true.
    expect([outcome, await phone.getAccountEntryMode()]).toEqual([FAILED, "pending"]);
  });

  it("by a second login goes on, and the second gives up", async () => {
    const second = vi.fn();
    // The first login waits in its pull until the second has ended. The second must therefore give
    // up by itself, or it would wait for a login that is waiting for it.
    const { phone, outcome } = await overtake("pull", async (app) => second(await app.logInAs("c")));
    expect(second).toHaveBeenCalledWith(FAILED);
    expect([outcome.ok, await phone.owners()]).toEqual([true, ["user:b", "user:b", "b"]]);
  });
});

// The server's own text is shown if there is one. An HTML page with status 200 counts as network
// trouble, while the same page with 502 is a failed login. A guest's token is refused although the
// answer itself is well formed.
it.each([
  ["a refusal", () => json({ error: "code_wrong", message: "验证码错误" }, 400), "验证码错误"],
  ["a refusal without a text", () => new Response("<html>", { status: 502 }), "登录失败"],
  ["a ban", () => json({ error: "user_banned" }, 403), "账号已被封禁，请联系客服"],
  ["no token", () => json({}), "登录失败"],
  ["a hotel's page", () => new Response("<html>"), "网络异常，请检查网络后重试"],
  ["a guest's token", () => json({ token: tokenOf("guest", "g") }), "登录失败"],
  ["no answer", () => Promise.reject(new TypeError()), "网络异常，请检查网络后重试"],
])("says why after %s", async (_name, answer, message) => {
  const phone = await startPhone();
  phone.scripts["POST /auth/sms/login"] = answer;
  expect(await phone.loginWithPhoneSms("13800138000", "246810")).toEqual({ ok: false, message });
  expect(await phone.getApiToken()).toBeNull();
});

it("takes a WeChat answer's name and picture over, an absent picture too", async () => {
  const merge = vi.fn(async () => {});
  const phone = await startPhone({ mergeAuthProfileIntoLocal: merge });
  phone.scripts["POST /auth/wechat/login"] = () =>
    json({ token: tokenOf("user", "a"), isNewUser: true, nickname: "夜" });
  expect(await phone.loginByWeChat("code")).toEqual({ ok: true, isNewUser: true });
  // The answer names no picture, and the merge gets avatarUrl as "" instead of no field at all.
  // The second merge call brings nothing new.
  expect(merge.mock.calls).toEqual([[{ nickname: "夜", avatarUrl: "" }], [{}]]);
});

it("goes on after 15 seconds, whatever is still on its way", async () => {
  // A promise that never settles: a step awaited without a limit would hang the login.
  const never = () => new Promise<never>(() => {});
  const phone = await startPhone({ pushUnsent: never, pullBootstrap: never, bootstrapSync: never });
  await phone.storeSession(tokenOf("guest", "g"), "guest");
  phone.scripts["POST /auth/sms/login"] = () => json({ token: tokenOf("user", "a") });
  for (const call of ["POST /auth/merge-guest", "GET /auth/me"]) phone.scripts[call] = never;
  // Faked only now, so that starting the phone and storing the guest's session ran on real time.
  vi.useFakeTimers();
  const started = Date.now();
  // Not awaited yet, because the clock has to be moved while the login is pending. The seconds are
  // taken at the moment it ends.
  const login = phone
    .loginWithPhoneSms("13800138000", "246810")
    .then(({ ok }) => ({ ok, seconds: Math.round((Date.now() - started) / 1000) }));
  // Twenty seconds leave room beyond the limit; the measured value still reads 15, as it doesn't
  // depend on how far the clock goes on.
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  expect(await login).toEqual({ ok: true, seconds: 15 });
  expect(await phone.owners()).toEqual(["user:a", "user:a", "a"]);
});

it("lets a user in whose data can't be fetched, and enters as a user", async () => {
  const broken = async () => {
    throw new Error("storage");
  };
  // Fetching, syncing and taking over the profile all throw, and none of them may undo a login
  // that the server has granted.
  const phone = await startPhone({ pullBootstrap: broken, bootstrapSync: broken, mergeAuthProfileIntoLocal: broken });
  phone.scripts["POST /auth/sms/login"] = () => json({ token: tokenOf("user", "a") });
  expect(await phone.loginWithPhoneSms(" 138 0013 8000", "246810")).toMatchObject({ ok: true, method: "phone" });
  // The spaces typed into the number are gone from what is sent.
  expect(phone.sent[0]?.body).toEqual({ phone: "13800138000", code: "246810" });
  expect(await phone.getAccountEntryMode()).toBe("user");
});

it.each([
  ["13800138000", true],
  ["138 0013 8000", true],
  ["12800138000", false],
  ["1380013800", false],
  ["+8613800138000", false],
])("takes %s for a phone number: %s", async (text, isPhone) => {
  const phone = await startPhone();
  phone.scripts["POST /auth/sms/send"] = () => json({ expiresIn: 300 });
  expect(await phone.requestLoginSmsCode(text)).toMatchObject(isPhone ? { ok: true, retryAfter: 300 } : { ok: false });
  // Number(isPhone) is 1 or 0: a text that is no phone number must not cause a request. Spaces are
  // forgiven in a number but not in a code, where " 123456" fails.
  expect([phone.sent.length, phone.validateSmsCode("123456"), phone.validateSmsCode(" 123456")]).toEqual([
    Number(isPhone),
    true,
    false,
  ]);
});

// Without expiresIn in the answer the wait is 60 seconds, and a 429 gives the same wait along with
// its refusal. For sms_not_configured the app's own text replaces the server's "x". A status of
// 200 is not enough: with an undefined body, the last row counts as a failure.
it.each([
  [200, {}, { ok: true, retryAfter: 60 }],
  [429, {}, { ok: false, message: "发送过于频繁", retryAfter: 60 }],
  [400, { error: "sms_not_configured", message: "x" }, { ok: false, message: "短信服务暂未开通，请稍后再试" }],
  [400, { error: "invalid_phone" }, { ok: false, message: "请输入有效的中国大陆手机号" }],
  [500, {}, { ok: false, message: "验证码发送失败" }],
  [200, undefined, { ok: false, message: "验证码发送失败" }],
])("answers a code request after %d %o", async (status, body, expected) => {
  const phone = await startPhone();
  phone.scripts["POST /auth/sms/send"] = () => json(body, status);
  expect(await phone.sendSmsCode("13800138000")).toEqual(expected);
});
