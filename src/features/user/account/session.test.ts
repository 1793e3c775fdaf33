/*
 * Checks how a session is opened, stored, captured and ended on a simulated phone, and who may use
 * the app afterwards. The tests bring the phone's storage, tokens and scripted server into a
 * state, run one step of the session code, and compare the token, the remembered user, the insight
 * scope and the entry mode. Many cases change the session while something else is still waiting,
 * since a result from before the change must not count after it. The remembered user matters
 * throughout: while one is known, no guest session may be opened.
 */
import { json, startPhone, type TestPhone, tokenOf } from "@tests/kits/accountPhone";
import { afterEach, describe, expect, it, vi } from "vitest";

/**
 * Kept in a variable because one test reads the logged warning. `mockClear` forgets the calls but
 * leaves the output silenced.
 */
const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
afterEach(() => {
  vi.useRealTimers();
  warn.mockClear();
});

function failToReadLastUser({ hardware }: TestPhone) {
  const { store } = hardware.storage;
  // Taken before the spy replaces `getItem`; otherwise the mock would call itself for the other
  // keys.
  const read = store.getItem;
  vi.spyOn(store, "getItem").mockImplementation(async (key) => {
    if (key === "sleep_api_last_user_id") throw new Error("unreadable");
    return read(key);
  });
}

describe("a guest's session", () => {
  it("is opened at the first need, for the phone's lasting id, and shows the guest's own data", async () => {
    const phone = await startPhone();
    const scopes: unknown[] = [];
    phone.subscribeSleepInsightScope(() => scopes.push(phone.getSleepInsightScope()?.ownerKey));
    const token = await phone.ensureApiSession();
    expect(await phone.ensureApiSession()).toBe(token);
    const deviceId = await phone.getOrCreateDeviceId();
    // The middle part is Date.now() with its 13 digits. In the last part a random value becomes
    // one character by its remainder modulo 36: 71 leaves 35, which is "z".
    expect(deviceId).toMatch(/^device-\d{13}-[a-z0-9]{1,8}$/);
    expect(phone.sent).toEqual([{ call: "POST /auth/guest", token: undefined, body: { deviceId } }]);
    // Between the two owners the subscribers see no scope at all, so the guest's data never
    // follows directly on that of the device.
    expect(scopes).toEqual(["local:device", undefined, "guest:g1"]);
  });

  it("has an id that nobody can foresee", async () => {
    // If the secret came from Math.random, both phones would now get the same one. The time in the
    // id may differ between them, so only the third part is compared.
    const random = vi.spyOn(Math, "random").mockReturnValue(0.5);
    const phones = [await startPhone(), await startPhone()];
    const secrets = phones.map(async (phone) => (await phone.getOrCreateDeviceId()).split("-")[2]);
    expect(await secrets[0]).not.toBe(await secrets[1]);
    random.mockRestore();
  });

  it("serves all who ask for it at the same time", async () => {
    const phone = await startPhone();
    // Slow storage makes the calls overlap, so that several find neither an id nor a token.
    phone.hardware.storage.faults.delayMs = 5;
    phone.scripts["GET /x"] = () => json({});
    const ids = await Promise.all([phone.getOrCreateDeviceId(), phone.getOrCreateDeviceId()]);
    expect(ids[0]).toBe(ids[1]);
    // The three openings run side by side. The first to store its token moves the generation on,
    // which blocks the others; hasSession then waits for `lastChange` and takes the stored token.
    const answers = await Promise.all([1, 2, 3].map(() => phone.callServer({ path: "/x", access: "any" })));
    expect(answers.map(({ ok }) => ok)).toEqual([true, true, true]);
  });

  it("registers the phone for messages, which asks for the session again", async () => {
    // The hook runs inside openGuestSession and calls ensureApiSession again. If concurrent calls
    // were joined, the inner one would wait for the outer one, which is waiting for the hook.
    const phone = await startPhone({ registerPushDevice: () => phone.tryRegisterPushDevice() });
    await phone.storePushToken("android", "push-1");
    const token = await phone.ensureApiSession();
    const body = { platform: "android", token: "push-1", osVersion: expect.any(String), appVersion: "v1.0.4" };
    expect(phone.sent[1]).toEqual({ call: "POST /push/register", token, body });
  });

  // A remembered user makes openGuestSession return null, an unreadable one makes it throw, which
  // ensureApiSession turns into null, and a reset stops ensureApiSession at its first line.
  it.each<[string, (phone: TestPhone) => unknown]>([
    ["a user is remembered", (phone) => phone.rememberLastUserId("a")],
    ["it can't be read whether one is", failToReadLastUser],
    ["an account is being removed", (phone) => phone.beginAccountDataReset()],
  ])("is not opened while %s", async (_name, prepare) => {
    const phone = await startPhone();
    await prepare(phone);
    expect(await phone.ensureApiSession()).toBeNull();
    expect([phone.calls(), phone.getSleepInsightScope()]).toEqual([[], null]);
  });

  it.each<[string, (phone: TestPhone) => unknown]>([
    ["a user logged in", (phone) => phone.logInAs("a")],
    ["the session was ended", (phone) => phone.clearApiSession()],
    ["an account is being removed", (phone) => phone.beginAccountDataReset()],
    ["a login begins", ({ sessionState }) => Object.assign(sessionState, { isLoggingIn: true })],
  ])("is dropped when meanwhile %s", async (_name, meanwhile) => {
    const phone = await startPhone();
    // The change falls between the two checks around the guest login. A login or an ended session
    // moves the generation on, even if no token was stored; the other two rows merely set a state
    // that `isBlocked` asks for again.
    phone.scripts["POST /auth/guest"] = async () => {
      await meanwhile(phone);
      return json({ token: tokenOf("guest", "late") });
    };
    expect(await phone.ensureApiSession()).toBeNull();
    expect((await phone.owners())[0]).not.toBe("guest:late");
  });

  // Each answer fails at another check of openGuestSession: the status, the reading of the JSON,
  // the type in the token, and the token itself.
  it.each([
    ["500", () => json({}, 500)],
    ["a page", () => new Response("<html>")],
    ["a user's token", () => json({ token: tokenOf("user", "a") })],
    ["no token", () => json({})],
  ])("stays closed on %s", async (_name, answer) => {
    const phone = await startPhone();
    phone.scripts["POST /auth/guest"] = answer;
    expect([await phone.ensureApiSession(), await phone.getApiToken()]).toEqual([null, null]);
  });

  it("is given up after 15 seconds", async () => {
    const phone = await startPhone();
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    phone.scripts["POST /auth/guest"] = () => new Promise(() => {});
    const opening = phone.ensureApiSession();
    await vi.waitFor(() => expect(phone.sent).toHaveLength(1));
    await vi.advanceTimersByTimeAsync(15_000);
    expect(await opening).toBeNull();
    // The time limit comes back as a text and not as a thrown error, hence this message and not
    // "no session:" from the catch in ensureApiSession.
    expect(warn).toHaveBeenCalledWith("[sleep-api]", "guest session error:", "timeout");
  });
});

describe("a stored session", () => {
  it("of a user that has expired is no good, but he stays in, and no guest takes his place", async () => {
    const phone = await startPhone();
    // With 299 the token already counts as expired. Being a user's, it is "refused" and not
    // "renewable", so no guest login is tried and nothing is sent.
    await phone.storeSession(tokenOf("user", "a", 299), "user");
    await phone.setAccountEntryMode("user");
    expect([await phone.ensureApiSession(), await phone.ensureApiSession()]).toEqual([null, null]);
    expect([await phone.owners(), phone.sent]).toEqual([["user:a", "user:a", "a"], []]);
    expect([await phone.getAccountEntryMode(), await phone.shouldShowLoginGate()]).toEqual(["user", false]);
  });

  it("of a guest that has expired stays until there is a new one, once though the clock is wrong", async () => {
    const phone = await startPhone({ registerPushDevice: () => phone.tryRegisterPushDevice() });
    await phone.storePushToken("android", "push-1");
    await phone.storeSession(tokenOf("guest", "g0", 299), "guest");
    const answer = phone.scripts["POST /auth/guest"]!;
    phone.scripts["POST /auth/guest"] = () => Promise.reject(new TypeError());
    // The old token is replaced only once a new one has arrived, so a failed login leaves the
    // guest g0 and his scope in place.
    expect([await phone.ensureApiSession(), await phone.owners()]).toEqual([null, ["guest:g0", "guest:g0", null]]);
    phone.scripts["POST /auth/guest"] = answer;
    expect(await phone.ensureApiSession()).not.toBeNull();
    expect(await phone.owners()).toEqual(["guest:g1", "guest:g1", null]);

    // The new token has run out on arrival, as under a wrong clock. `newestGuest` makes it usable
    // all the same; without that, the push registration would ask for a session, get another
    // expired guest, and register again without end.
    phone.scripts["POST /auth/guest"] = () => json({ token: tokenOf("guest", "g1", -1) });
    // Must differ from the token that the script returns, or it could pass for the newest guest
    // and no login would follow.
    await phone.storeSession(tokenOf("guest", "g1", -2), "guest");
    phone.sent.length = 0;
    const token = await phone.ensureApiSession();
    expect([await phone.ensureApiSession(), phone.calls()]).toEqual([
      token,
      ["POST /auth/guest", "POST /push/register"],
    ]);
  });

  it.each(["guest", "user"] as const)("of another %s than the remembered one is never used", async (type) => {
    const phone = await startPhone();
    await phone.rememberLastUserId("a");
    await phone.storeSession(tokenOf(type, "b"), type);
    // settleStoredToken refuses before it restores the scope, so none is opened for b. The session
    // itself is not removed.
    expect([await phone.ensureApiSession(), phone.getSleepInsightScope()]).toEqual([null, null]);
    expect((await phone.owners())[0]).toBe(`${type}:b`);
  });

  it("takes its kind from the token, and is none when the token is lost", async () => {
    const phone = await startPhone();
    // The noted kind contradicts the token on purpose: getApiSubjectType follows the token and
    // corrects the note.
    await phone.storeSession(tokenOf("user", "a"), "guest");
    expect(await phone.getApiSubjectType()).toBe("user");
    expect(await phone.hardware.storage.store.getItem("sleep_api_subject_type")).toBe("user");
    await phone.setAccountEntryMode("user");
    expect(await phone.shouldShowLoginGate()).toBe(false);
    // Only the token goes; the noted kind and the entry mode "user" remain, and must not be enough
    // to stay in.
    await phone.hardware.secure.store.removeItem("sleep_api_token");
    expect([await phone.getApiSubjectType(), await phone.shouldShowLoginGate()]).toEqual([null, true]);
  });

  it("stays when its token can't be removed, and says so", async () => {
    const phone = await startPhone();
    await phone.storeSession(tokenOf("user", "a"), "user");
    phone.hardware.secure.faults.writes = true;
    await expect(phone.logoutAccount()).rejects.toThrow();
    phone.hardware.secure.faults.writes = false;
    // The failed removal has still lowered the count of changes again, so the session can be used.
    // clearApiSession had closed the scope before it failed, and this call opens it again for user
    // a.
    expect(await phone.ensureApiSession()).not.toBeNull();
    expect(await phone.owners()).toEqual(["user:a", "user:a", "a"]);
  });
});

describe("what was captured under a session", () => {
  // The two results are for the user's capture and the voice capture, in this order. A reset or a
  // login under way spoils only the voice capture, while a stored session spoils both, even with
  // the same token, since storing moves the generation on.
  it.each<[string, (phone: TestPhone) => unknown, boolean[]]>([
    ["nothing happened", () => undefined, [true, true]],
    ["the session was ended", (phone) => phone.clearApiSession(), [false, false]],
    [
      "the same token was stored again",
      async (phone) => phone.storeSession((await phone.getApiToken()) ?? "", "user"),
      [false, false],
    ],
    ["a login failed", (phone) => phone.logInAs("b"), [false, false]],
    ["an account is being removed", (phone) => phone.beginAccountDataReset(), [true, false]],
    ["an account was removed", (phone) => phone.beginAccountDataReset()(), [true, true]],
    ["a login is under way", (phone) => Object.assign(phone.sessionState, { isLoggingIn: true }), [true, false]],
    ["the session is being written", (phone) => void phone.storeSession("next", "user"), [false, false]],
  ])("after: %s", async (_name, happen, expected) => {
    // With a reset that reports false, the login as b in the table fails.
    const phone = await startPhone({ resetLocalAccountData: async () => false });
    await phone.storeSession(tokenOf("user", "a"), "user");
    const [user, voice] = [await phone.captureApiUserSession(), await phone.captureApiVoiceSession()];
    if (!user || !voice) throw new Error("no capture");
    expect([user.userId, voice.subjectId]).toEqual(["a", "a"]);
    await happen(phone);
    expect([await phone.isApiUserSessionCurrent(user), phone.isApiVoiceSessionCurrent(voice)]).toEqual(expected);
  });

  it("decides whether a ban ends the session", async () => {
    const phone = await startPhone();
    await phone.storeSession(tokenOf("user", "a"), "user");
    const old = (await phone.captureApiUserSession()) ?? undefined;
    await phone.storeSession(tokenOf("user", "b"), "user");
    const ban = { status: 403, body: { error: "user_banned" } };
    expect(await phone.handleBannedApiResponse({ status: 403, body: undefined })).toBe(false);
    // The ban was answered to a's capture, which is no longer current, so b stays logged in.
    // Without a capture, as further down, the ban applies to the stored session.
    expect([await phone.handleBannedApiResponse(ban, old), (await phone.owners())[0]]).toEqual([false, "user:b"]);
    const modes: string[] = [];
    // Subscribed just before the ban that counts, so the list holds nothing but the modes it sets.
    phone.subscribeAccountEntryMode((mode) => modes.push(mode));
    expect([await phone.handleBannedApiResponse(ban), await phone.owners()]).toEqual([true, [null, undefined, "b"]]);
    expect(modes).toEqual(["pending"]);
  });
});

describe("the way in", () => {
  // A remembered user without a session of his own brings up the login even in guest mode. A guest
  // without a token is let through, as his session is opened at the first need. A user's session
  // outweighs the mode "pending".
  it.each([
    ["pending", null, null, true],
    ["guest", "guest", null, false],
    ["guest", null, null, false],
    ["guest", "guest", "a", true],
    ["user", null, "a", true],
    ["pending", "user", "a", false],
  ] as const)("as %s with the session of %s and %s remembered: login %s", async (mode, type, last, isLogin) => {
    const phone = await startPhone();
    await phone.setAccountEntryMode(mode);
    if (type) await phone.storeSession(tokenOf(type, "a"), type);
    if (last) await phone.rememberLastUserId(last);
    expect(await phone.shouldShowLoginGate()).toBe(isLogin);
    if (type === "user") expect(await phone.getAccountEntryMode()).toBe("user");
  });

  it("lets a guest in only after the last user's data is gone, and never under his session", async () => {
    const reset = vi.fn(async () => false);
    const phone = await startPhone({ resetLocalAccountData: reset });
    await phone.storeSession(tokenOf("user", "a"), "user");
    await expect(phone.enterGuestMode()).rejects.toThrow("guest_account_reset_failed");
    // The failed reset comes after the session was ended. User a stays remembered, so his data is
    // still closed to guests and the next attempt knows that it must reset again.
    expect([await phone.getAccountEntryMode(), await phone.owners()]).toEqual(["pending", [null, undefined, "a"]]);
    reset.mockResolvedValue(true);
    await phone.enterGuestMode();
    // Entering guest mode clears the way for a guest; this call makes sure that his session is
    // open before the owners are compared.
    await phone.ensureApiSession();
    expect([await phone.getAccountEntryMode(), await phone.owners()]).toEqual([
      "guest",
      ["guest:g1", "guest:g1", null],
    ]);
    // Nobody is remembered any more, so this entry needs no reset: the count stays at two, one
    // failed and one successful.
    await phone.enterGuestMode();
    expect(reset).toHaveBeenCalledTimes(2);
  });
});
