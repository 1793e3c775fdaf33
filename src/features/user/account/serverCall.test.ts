/*
 * Drives callServer and callServerRaw through a simulated phone, whose `scripts` hold the server's
 * answers under keys such as "GET /x" and whose `sent` keeps the requests that went out. A test
 * stores a session where it needs one, scripts an answer, calls, and compares the returned value,
 * often together with the session that is left. The cases follow a call through its stages:
 * finding a session, waiting within the time limit, asking whether the session is still the same,
 * and dealing with a refused token.
 */
import { json, startPhone, type TestPhone, tokenOf } from "@tests/kits/accountPhone";
import { afterEach, describe, expect, it, vi } from "vitest";

vi.spyOn(console, "warn").mockImplementation(() => {});
afterEach(() => {
  vi.useRealTimers();
});

async function startAs(type: "guest" | "user", sub = "a") {
  const phone = await startPhone();
  await phone.storeSession(tokenOf(type, sub), type);
  return phone;
}

/** A stream that ends only with its connection. */
const endless = (_request: unknown, signal: AbortSignal) =>
  new Response(
    new ReadableStream({ start: (body) => signal.addEventListener("abort", () => body.error(signal.reason)) }),
  );

/**
 * Goes out as GET, since it names neither a method nor a body.
 */
const CALL = { path: "/x", access: "any" } as const;

// An empty body is a success under 204 alone: `new Response(null)` has status 200 and so becomes
// "no_body". The page under 502 is no JSON, so there is no error text to pass on and the code
// falls back to "http_502".
it.each([
  ["data", () => json({ a: 1 }), { ok: true, data: { a: 1 }, status: 200 }],
  ["nothing", () => new Response(null, { status: 204 }), { ok: true, data: undefined, status: 204 }],
  ["a yes without words", () => new Response(null), { ok: false, error: "no_body", status: 200 }],
  ["a page", () => new Response("<html>"), { ok: false, error: "invalid_body", status: 200 }],
  [
    "the server's reason",
    () => json({ error: "full", left: 0 }, 409),
    { error: "full", status: 409, data: { error: "full", left: 0 } },
  ],
  ["a broken gateway", () => new Response("<html>", { status: 502 }), { ok: false, error: "http_502", status: 502 }],
  ["no network", () => Promise.reject(new TypeError()), { ok: false, error: "network", status: 0 }],
])("answers a value for %s", async (_name, answer, expected) => {
  const phone = await startAs("user");
  phone.scripts["GET /x"] = answer;
  expect(await phone.callServer(CALL)).toMatchObject(expected);
});

it("sends JSON, the right token and the caller's headers", async () => {
  const phone = await startAs("user");
  phone.scripts["PUT /x"] = phone.scripts["POST /x"] = () => json({});
  await phone.callServer({ ...CALL, method: "PUT", body: { a: 1 }, headers: { "X-Task": "t" } });
  // With access "none" openCaller hands out a null token even though a user is logged in. The
  // empty list still counts as a body, which makes this a POST without naming the method.
  await phone.callServer({ path: "/x", access: "none", body: [] });
  expect(phone.sent).toEqual([
    { call: "PUT /x", token: await phone.getApiToken(), body: { a: 1 } },
    { call: "POST /x", token: undefined, body: [] },
  ]);
});

it("needs a user where only a user may call", async () => {
  const phone = await startAs("guest");
  // openCaller gives null for a guest here, so the call ends before openRequest and the status
  // stays 0.
  expect(await phone.callServer({ ...CALL, access: "user" })).toMatchObject({ error: "no_session", status: 0 });
  expect(phone.sent).toEqual([]);
});

describe("time", () => {
  const never = () => new Promise<Response>(() => {});

  // The two rows wait at different places: with a user the call itself hangs, without a session it
  // is the guest login inside openCaller, which `call` races against its own limit.
  it.each([
    ["an answer", "user", "GET /x", never],
    ["a guest's session", null, "POST /auth/guest", never],
  ] as const)("is up for %s after 15 seconds, or sooner if the caller gives up", async (_name, type, call, script) => {
    // Date stays real, so the expiry of the tokens is still judged by the true time.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    for (const [error, givesUp] of [
      ["timeout", false],
      ["aborted", true],
    ] as const) {
      const phone = type ? await startAs(type) : await startPhone();
      phone.scripts[call] = script;
      const caller = new AbortController();
      const answer = phone.callServer({ ...CALL, signal: caller.signal });
      // The request must be out before the clock moves or the caller aborts, or the test would not
      // hit a call under way.
      await vi.waitFor(() => expect(phone.sent).toHaveLength(1));
      if (givesUp) caller.abort();
      else await vi.advanceTimersByTimeAsync(15_000);
      expect(await answer).toEqual({ ok: false, error, status: 0, data: undefined });
    }
  });

  it("counts for the body too", async () => {
    const phone = await startAs("user");
    // The headers come at once with status 200, so the time can run out only while readJson waits
    // for the body. The limit must therefore outlast the opening of the request.
    phone.scripts["GET /x"] = endless;
    expect(await phone.callServer({ ...CALL, timeoutMs: 20 })).toMatchObject({ error: "timeout" });
  });
});

describe("an answer that comes after the session changed", () => {
  it.each<[string, (phone: TestPhone) => unknown, string | null]>([
    ["a logout", (phone) => phone.logoutAccount(), null],
    ["another login", (phone) => phone.logInAs("b"), "user:b"],
    ["the start of a reset", (phone) => phone.beginAccountDataReset(), "user:a"],
  ])("is dropped, and changes no session: %s", async (_name, happen, owner) => {
    // 200 takes the accepted branch of `call`, 401 and 403 the other one. There the session is
    // compared before the ban is looked at, which is why the result is "session_changed" and not
    // "user_banned".
    for (const status of [200, 401, 403]) {
      const phone = await startAs("user");
      // The session changes after the caller was captured and before the answer is there.
      phone.scripts["GET /x"] = async () => {
        await happen(phone);
        return json({ error: "user_banned" }, status);
      };
      expect(await phone.callServer(CALL)).toMatchObject({ ok: false, error: "session_changed", status });
      expect((await phone.owners())[0]).toBe(owner);
    }
  });

  it("is dropped when the change comes with the body", async () => {
    const phone = await startAs("user");
    const pull = async (body: ReadableStreamDefaultController) => {
      await phone.clearApiSession();
      body.enqueue(new TextEncoder().encode("{}"));
      body.close();
    };
    // With a highWaterMark of 0 the stream pulls only when somebody reads. The default of 1 would
    // pull at once, and the session could change before the first check in `call` instead of
    // before the second one in callServer.
    phone.scripts["GET /x"] = () => new Response(new ReadableStream({ pull }, { highWaterMark: 0 }));
    expect(await phone.callServer(CALL)).toMatchObject({ error: "session_changed" });
  });

  it("is cut off, when it is a stream", async () => {
    const phone = await startAs("user");
    let connection: AbortSignal | undefined;
    phone.scripts["GET /x"] = async (request, signal) => {
      connection = signal;
      await phone.clearApiSession();
      return endless(request, signal);
    };
    // The caller gets a failure and no body to close, so `call` has to release the connection
    // itself.
    expect(await phone.callServerRaw(CALL)).toMatchObject({ error: "session_changed" });
    expect(connection?.aborted).toBe(true);
  });
});

describe("a token that the server refuses", () => {
  const REFUSED = { error: "unauthorized" };

  // Neither answer has a text under `error`, which isRefusedToken demands beside the 401.
  it.each([
    ["a page", () => new Response("<html>", { status: 401 })],
    ["a gateway's own words", () => json({ message: "Unauthorized" }, 401)],
  ])("is kept when it was only %s that refused it", async (_name, answer) => {
    const phone = await startAs("user");
    phone.scripts["GET /x"] = answer;
    expect(await phone.callServer(CALL)).toMatchObject({ ok: false, error: "http_401" });
    expect(await phone.owners()).toEqual(["user:a", "user:a", "a"]);
  });

  it("ends a user's session and shows the login", async () => {
    const phone = await startAs("user");
    await phone.setAccountEntryMode("user");
    phone.scripts["GET /x"] = () => json(REFUSED, 401);
    // Whichever call is refused first ends the session; the other may then find it changed. So the
    // test compares `ok` and leaves the error codes open.
    const answers = await Promise.all([phone.callServer(CALL), phone.callServer({ ...CALL, access: "user" })]);
    expect(answers.map(({ ok }) => ok)).toEqual([false, false]);
    expect([await phone.owners(), await phone.getAccountEntryMode()]).toEqual([[null, undefined, "a"], "pending"]);
  });

  it("is all that ends a session which the phone's clock takes for over", async () => {
    // "any" passes through hasSession, which leaves a user's expired token to the server; "user"
    // captures the session directly.
    for (const access of ["any", "user"] as const) {
      const phone = await startPhone();
      await phone.storeSession(tokenOf("user", "a", -86_400), "user");
      phone.scripts["GET /x"] = () => Promise.reject(new TypeError());
      expect(await phone.callServer({ ...CALL, access })).toMatchObject({ error: "network" });
      phone.scripts["GET /x"] = () => json({ fine: true });
      expect(await phone.callServer({ ...CALL, access })).toMatchObject({ data: { fine: true } });
      expect([(await phone.owners())[0], await phone.shouldShowLoginGate()]).toEqual(["user:a", false]);
      phone.scripts["GET /x"] = () => json(REFUSED, 401);
      expect(await phone.callServer({ ...CALL, access })).toMatchObject({ error: "unauthorized" });
      expect([(await phone.owners())[0], await phone.shouldShowLoginGate()]).toEqual([null, true]);
    }
  });

  it("gives a guest a new session once, and his answer", async () => {
    const phone = await startAs("guest", "old");
    const old = await phone.getApiToken();
    phone.scripts["GET /x"] = ({ token }) => (token === old ? json(REFUSED, 401) : json({ fine: true }));
    expect(await phone.callServer(CALL)).toMatchObject({ ok: true, data: { fine: true } });
    // Now the new guest is refused as well. The second round runs with `mayRenew` false, so it
    // returns the refusal and leaves the session of g1 stored.
    phone.scripts["GET /x"] = () => json(REFUSED, 401);
    phone.sent.length = 0;
    expect(await phone.callServer(CALL)).toMatchObject({ ok: false, error: "unauthorized", status: 401 });
    expect(phone.calls()).toEqual(["GET /x", "POST /auth/guest", "GET /x"]);
    expect((await phone.owners())[0]).toBe("guest:g1");
  });
});
