/*
 * Starts the server in the test's own process and speaks to it over HTTP. Each test gets a new
 * server, held in the shared `server`; `restart` swaps it midway, so the helpers look it up at
 * each call. Tests open a guest or log a phone in, keep the token, change things through ordinary
 * and `/_control` calls, and check what is then told to whom. `call` joins the HTTP status to the
 * body, so that one check can cover both.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { type RunningServer, type ServerOptions, startServer } from "./app";

const ANNA = "13800138000";
const BEN = "13900139000";
/**
 * Given to the server as its fixed code, so `logIn` needn't look up what was sent.
 */
const CODE = "246810";

// The server prints the codes that it sends, which would clutter the test output.
vi.spyOn(console, "log").mockImplementation(() => {});
let server: RunningServer;
// Tests use the same phones and begin at version 0, so they count on a server that knows nothing
// of the one before.
beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
});
afterEach(() => server.close());

/**
 * Closes the old server first, so that a data folder is never used by two. `afterEach` closes the
 * new one.
 */
async function restart(options: ServerOptions): Promise<void> {
  await server.close();
  server = await startServer(options);
}

/**
 * Fields from many different answers in one type; a given reply has only some of them. `http`
 * isn't in the body, `call` adds it.
 */
interface Reply {
  http: number;
  error?: string;
  token: string;
  domains: { domain: string; data: unknown }[];
  profile?: object;
  version?: number;
}

/** "POST /path" with what is sent, to what comes back. */
async function call(on: string, body?: unknown, token?: string): Promise<Reply> {
  const [method, path] = on.split(" ");
  const response = await fetch(`${server.url}${path}`, {
    method,
    headers: { ...(body !== undefined && { "Content-Type": "application/json" }), Authorization: `Bearer ${token}` },
    body: body === undefined ? undefined : JSON.stringify(body),
  });
  // `http` comes last, so no field of the body can replace it. A body that isn't JSON makes the
  // call reject, which the test of faults relies on.
  return { ...((await response.json()) as Reply), http: response.status };
}

/**
 * By default it is the same device that asks again, which the merge test uses to see what is left
 * for it.
 */
const openGuest = async (deviceId = "device-1"): Promise<string> =>
  (await call("POST /auth/guest", { deviceId })).token;
async function logIn(phone: string): Promise<string> {
  await call("POST /auth/sms/send", { phone });
  return (await call("POST /auth/sms/login", { phone, code: CODE })).token;
}
/**
 * Domain names to their data, without the versions.
 */
const pull = async (token: string): Promise<Record<string, unknown>> => {
  const { domains } = await call("GET /sync/bootstrap?memoryVersion=2", undefined, token);
  return Object.fromEntries(domains.map(({ domain, data }) => [domain, data]));
};
/**
 * Reads the middle part of the token without checking the signature; tests take the owner's id,
 * `sub`, from it.
 */
const payload = (token: string) => JSON.parse(Buffer.from(token.split(".")[1] ?? "", "base64url").toString());

describe("codes", () => {
  it("sends a phone one code a minute, and lets five wrong guesses pass", async () => {
    // Without a fixed code the server makes up its own, which has to be read at `/_control/sms`.
    await restart({});
    expect(await call("POST /auth/sms/send", { phone: "12345" })).toMatchObject({
      http: 400,
      error: "invalid_phone",
    });
    expect(await call("POST /auth/sms/send", { phone: ANNA })).toMatchObject({ http: 200, expiresIn: 60 });
    expect((await call("POST /auth/sms/send", { phone: ANNA })).http).toBe(429);
    const [sent] = (await (await fetch(`${server.url}/_control/sms`)).json()) as { code: string }[];
    const guess = (code?: string) => call("POST /auth/sms/login", { phone: ANNA, code });
    for (let attempt = 0; attempt < 5; attempt++) expect((await guess("000000")).error).toBe("code_wrong");
    // Even the right code comes too late now: five wrong guesses have used it up.
    expect((await guess(sent?.code)).error).toBe("code_expired");
  });

  it("takes a code once", async () => {
    const token = await logIn(ANNA);
    expect(payload(token)).toMatchObject({ type: "user", sub: expect.any(String), exp: expect.any(Number) });
    // The log-in above has spent the code, so the same one fails within moments.
    expect((await call("POST /auth/sms/login", { phone: ANNA, code: CODE })).http).toBe(400);
  });
});

it("believes only its own tokens, also after a restart, and none of a removed account", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "server-"));
  try {
    await restart({ dataDir, fixedCode: CODE });
    const token = await logIn(ANNA);
    // The same folder again: the token must outlive the process that gave it.
    await restart({ dataDir, fixedCode: CODE });
    const me = (given: string) => call("GET /auth/me", undefined, given);
    expect((await me(token)).http).toBe(200);
    const [head, , signature] = token.split(".");
    // Another `sub` under the old signature, which no longer fits.
    const forged = Buffer.from(JSON.stringify({ ...payload(token), sub: "someone" })).toString("base64url");
    expect((await me(`${head}.${forged}.${signature}`)).http).toBe(401);
    // 403 and not 401: the guest's token is genuine, but the endpoint is for users.
    expect((await me(await openGuest())).http).toBe(403);
    await call("PUT /sync/profile", { version: 0, data: { nickname: "小夜" } }, token);
    await call("POST /auth/account/delete", undefined, token);
    expect((await me(token)).http).toBe(401);
    // The phone can log in again, but finds an empty account without the nickname pushed before.
    expect(await pull(await logIn(ANNA))).toEqual({});
  } finally {
    rmSync(dataDir, { recursive: true });
  }
});

it("keeps versions, and what only users may keep", async () => {
  const guest = await openGuest();
  const put = (domain: string, version: number, data: unknown, token = guest) =>
    call(`PUT /sync/${domain}`, { version, data }, token);
  // A client sends the version that it knows, 0 for none. The first call makes it 1, the second
  // still says 0 and is refused, the third says 1 and makes it 2.
  expect(await put("dream_diary", 0, [1])).toMatchObject({ http: 200, version: 1 });
  expect(await put("dream_diary", 0, [2])).toMatchObject({ http: 409 });
  expect(await put("dream_diary", 1, [2])).toMatchObject({ version: 2 });
  // A domain that exists but is closed to guests gives 403, an unknown one 404.
  expect((await put("chat_messages", 0, [])).http).toBe(403);
  expect((await put("chat_messages", 0, [], await logIn(ANNA))).http).toBe(200);
  expect((await put("nonsense", 0, [])).http).toBe(404);
  const bootstrap = await call("GET /sync/bootstrap?memoryVersion=2", undefined, guest);
  expect(bootstrap).toMatchObject({
    ownerId: payload(guest).sub,
    ownerType: "guest",
    domains: [{ domain: "dream_diary", version: 2, data: [2] }],
  });
  expect(bootstrap).not.toHaveProperty("energy");
});

it("carries a guest's data into a user's empty places, once, and only for who holds the guest's token", async () => {
  const guest = await openGuest();
  const user = await logIn(ANNA);
  // Stored, yet with nothing in it: the merge must treat it as an empty place, although it already
  // has a version.
  const interpret = { sessions: [], unlockedMotifs: {}, totalInterprets: 0 };
  await call("PUT /sync/persona", { version: 0, data: { nickname: "账号" } }, user);
  await call("PUT /sync/interpret", { version: 0, data: interpret }, user);
  await call("PUT /sync/persona", { version: 0, data: { nickname: "游客" } }, guest);
  await call("PUT /sync/interpret", { version: 0, data: { ...interpret, totalInterprets: 3 } }, guest);
  // The guest's own header and payload with a false signature: knowing whom a token names isn't
  // enough.
  const unsigned = `${guest.split(".").slice(0, 2).join(".")}.x`;
  expect((await call("POST /auth/merge-guest", { guestToken: unsigned }, user)).http).toBe(400);
  expect((await call("POST /auth/merge-guest", { guestToken: guest }, user)).http).toBe(200);
  // Both had a persona, so the account's stays; its `interpret` was empty, so the guest's three
  // come in.
  expect(await pull(user)).toEqual({ persona: { nickname: "账号" }, interpret: { ...interpret, totalInterprets: 3 } });
  // The same device finds nothing afterwards, so the data can't be carried over a second time.
  expect(await pull(await openGuest())).toEqual({});
});

it("answers the account from the pushed profile, and names no picture that it hasn't", async () => {
  const token = await logIn(ANNA);
  const me = async () => (await call("GET /auth/me", undefined, token)).profile;
  // `toEqual` fails on an extra key, so this also proves that there is no `avatarUrl` yet.
  expect(await me()).toEqual({ userId: payload(token).sub, nickname: "", phone: ANNA, wechatBound: false });
  const data = { nickname: "小夜", avatarUri: "https://x.cn/a.png" };
  await call("PUT /sync/profile", { version: 0, data }, token);
  expect(await me()).toMatchObject({ nickname: "小夜", avatarUrl: "https://x.cn/a.png" });
});

it("tells nobody more of others than they show", async () => {
  const [anna, ben] = [await logIn(ANNA), await logIn(BEN)];
  // The whole reply as text, so that a field is noticed however deep it lies.
  const know = async (on: string, token: string) => JSON.stringify(await call(on, undefined, token));

  // A bottle, and a picture that could count who looks at it.
  await call("POST /_control/strangers", { away: true });
  await call("POST /social/bottles", { content: "海很远" }, anna);
  // The first lookahead demands the bottle's text, the second forbids the word "sender" anywhere
  // in the reply.
  expect(await know("GET /social/bottles/random", ben)).toMatch(/^(?=.*海很远)(?!.*sender)/);
  await call("PUT /sync/profile", { version: 0, data: { avatarUri: "https://count.cn/a.png" } }, anna);
  await call("POST /social/feed", { type: "milestone", content: { text: "晚安" } }, anna);
  await call(`POST /social/feed/users/${payload(anna).sub}/follow`, {}, ben);
  // Ben sees Anna's post, but not the address of her picture, which has "count" in it.
  expect(await know("GET /social/feed", ben)).toMatch(/^(?=.*晚安)(?!.*count)/);

  // The nights of who lay on the bed before, and whoever lies before a radar.
  const night = "GET /iot/devices/SNDEMO0001/sleep-summary?nightDate=";
  await call("POST /_control/clock", { at: "2026-06-08T09:00:00+08:00" });
  await call("POST /iot/devices/bind", { sn: "SNDEMO0001" }, ben);
  await call("POST /_control/clock", { at: "2026-06-09T09:00:00+08:00" });
  // Ben bound the bed on the morning of the 8th. The night that ended then isn't his, so its
  // summary is null; the next one is.
  const nights = [await know(`${night}2026-06-08`, ben), await know(`${night}2026-06-09`, ben)];
  expect(nights).toEqual([expect.stringContaining('"summary":null'), expect.stringContaining('"durationMinutes"')]);
  const radar = "GET /api/radar/latest?mac=246F28ABC61A";
  const asked = async () => [(await call(radar, undefined, anna)).http, (await call(radar, undefined, ben)).http];
  // Asking for the radar binds it to nobody. Once it is Anna's, Ben still gets the same 404, which
  // doesn't tell him that it exists.
  expect(await asked()).toEqual([404, 404]);
  await call("POST /_control/radar", { mac: "246F28ABC61A", phone: ANNA });
  expect(await asked()).toEqual([200, 404]);
});

it("binds a taken phone only after a word of its owner, and then joins the two accounts", async () => {
  const ben = await logIn(BEN);
  await call("PUT /sync/persona", { version: 0, data: { nickname: "小本" } }, ben);
  const anna = await logIn(ANNA);
  // `fields` comes last, so a call can replace the code or add its consent.
  const bind = (fields: object) => call("POST /auth/phone/bind", { phone: BEN, code: CODE, ...fields }, anna);
  // Ben's log-in has used up his code, and no new one has been sent.
  expect((await bind({})).error).toBe("code_expired");
  await call("POST /auth/sms/send", { phone: BEN });
  expect((await bind({ code: "000000" })).error).toBe("code_wrong");
  // The right code alone joins nothing: it only tells that the phone is taken, with its middle
  // hidden. The code must survive this answer, since the next call sends it again with the
  // consent.
  expect(await bind({})).toMatchObject({ http: 409, otherAccount: { phoneMasked: "139****9000" } });
  expect(await bind({ confirmMerge: true })).toMatchObject({ http: 200, phone: BEN });
  expect(await pull(anna)).toEqual({ persona: { nickname: "小本" } });
  // Ben's account has gone into Anna's, so his old token is worth nothing.
  expect((await call("GET /auth/me", undefined, ben)).http).toBe(401);
});

it("knows users by name and password, and keeps banned ones out", async () => {
  await call("POST /_control/users", { username: "anna", password: "moon" });
  const enter = (password: string) => call("POST /auth/login", { username: "anna", password });
  expect((await enter("sun")).http).toBe(401);
  const { token } = await enter("moon");
  await call("POST /_control/users", { username: "anna", banned: true });
  const banned = { http: 403, error: "user_banned" };
  expect(await enter("moon")).toMatchObject(banned);
  // The token was given out before the ban and must stop working as well.
  expect(await call("GET /sync/bootstrap", undefined, token)).toMatchObject(banned);
});

it("misbehaves as told, as often as told", async () => {
  const health = () => call("GET /health");
  // Once unless told otherwise: `fault` is spread last and can replace `times`.
  const steer = (fault: object) => call("POST /_control", { on: "GET /health", times: 1, ...fault });
  // As a regular expression, this one would keep the server busy for years.
  expect((await steer({ on: "GET /(.*.*)*x" })).http).toBe(400);
  // Three faults on one endpoint, each good for one call, are used up in the order in which they
  // were added.
  await steer({ status: 503, body: { error: "down" } });
  await steer({ how: "garbage" });
  await steer({ how: "cut" });
  expect(await health()).toEqual({ http: 503, error: "down" });
  // The garbage is HTML under status 200, so it fails only when read as JSON.
  await expect(health()).rejects.toThrow(SyntaxError);
  await expect(health()).rejects.toThrow(/terminated/);
  expect((await health()).http).toBe(200);

  // The undefined replaces the 1 and is then left out of the JSON, so this fault lasts until the
  // DELETE.
  await steer({ how: "hang", times: undefined });
  await expect(fetch(`${server.url}/health`, { signal: AbortSignal.timeout(50) })).rejects.toThrow();
  await fetch(`${server.url}/_control`, { method: "DELETE" });
  expect((await health()).http).toBe(200);
  const statuses = () => server.faults.log.map(({ status }) => status);
  // In order: the 503, garbage, cut, a good call, the hung one with 0, and a good one. Polled,
  // because a call is logged when its response finishes or closes, which the client may not wait
  // for.
  await expect.poll(statuses).toEqual([503, 200, 200, 200, 0, 200]);
});

it("does a late call at once, and one whose answer was cut off too", async () => {
  const token = await openGuest();
  const put = (version: number) => call("PUT /sync/persona", { version, data: version }, token);
  server.faults.add({ on: "PUT /sync/persona", times: 1, delayMs: 60 });
  // Not awaited yet: the change has to show in `pull` on its own, before this answer is asked for.
  const late = put(0);
  await expect.poll(() => pull(token)).toEqual({ persona: 0 });
  expect((await late).version).toBe(1);
  server.faults.add({ on: "PUT /sync/persona", times: 1, how: "cut" });
  await expect(put(1)).rejects.toThrow();
  // The cut call had already raised the version to 2, so repeating it with version 1 is a
  // conflict.
  expect((await put(1)).http).toBe(409);
});

it("hears pages of this machine, and no others that its browser shows", async () => {
  const { port } = new URL(server.url);
  /** What a page can send without asking first, under the name by which it reached this machine. */
  const steer = (headers: Record<string, string>) =>
    new Promise<[number | undefined, string | undefined]>((resolve, reject) => {
      // `request` sends `Host` and `Origin` just as they are given here.
      const sent = request({
        port,
        path: "/_control",
        method: "POST",
        headers: { "Content-Type": "application/json", ...headers },
      });
      sent.on("response", (answer) => {
        // The body must be drained, or the connection would stay occupied.
        answer.resume();
        resolve([answer.statusCode, answer.headers["access-control-allow-origin"]]);
      });
      sent.on("error", reject).end(JSON.stringify({ on: "GET /health", status: 503 }));
    });
  const here = "http://127.0.0.1:8080";
  // Begins like this machine's name but is another host, so comparing the beginning wouldn't do.
  expect(await steer({ Origin: "http://localhost.example.com" })).toEqual([403, undefined]);
  // Browsers send the word "null" for pages without an origin of their own, such as sandboxed
  // frames.
  expect(await steer({ Origin: "null" })).toEqual([403, undefined]);
  // No `Origin` here: the foreign name in `Host` is reason enough to refuse.
  expect(await steer({ Host: `example.com:${port}` })).toEqual([403, undefined]);
  // The origin is welcome, but a plain-text body isn't read as JSON, even with "json" in its type.
  // The call arrives empty and gets 400.
  expect(await steer({ Origin: here, "Content-Type": "text/plain;x=json" })).toEqual([400, here]);
  // None of the four calls above has left a fault behind; the next one does.
  expect((await call("GET /health")).http).toBe(200);
  expect(await steer({ Origin: here })).toEqual([200, here]);
  expect((await call("GET /health")).http).toBe(503);
});
