/*
 * Counts the requests that pushes and pulls make against a real server started for each test, and
 * checks what both sides hold afterwards. A test usually brings a phone to rest with `startQuiet`,
 * sets a fault on the server or replaces `fetch`, runs a sync, and compares `requests()` with the
 * exact calls in their order. Server and phone share `server.faults`: it decides how calls fail,
 * and its log is what gets counted. That log has to be emptied after the set-up, or the calls of
 * login and first pull would show up in the result.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, copiesOf, startApp } from "@tests/phones";
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";
import { SYNC_DOMAINS } from "@/features/user/consent/domainTable";

const ANNA = "13800138000";
let server: RunningServer;
vi.spyOn(console, "warn").mockImplementation(() => {});
vi.spyOn(console, "log").mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
});
afterEach(() => server.close());
afterAll(() => vi.restoreAllMocks());

/** A phone with everything sent, whose requests are counted from now on. */
async function startQuiet(isUser = true) {
  const app = await startApp(server);
  await (isUser ? app.logIn(ANNA) : app.ensureApiSession());
  await app.bootstrapSync();
  server.faults.log.length = 0;
  return app;
}

/**
 * A logged PUT of `/sync/profile` answered with 200 reads "PUT profile 200". Calls outside
 * `/sync`, such as those for a session, are left out. A status of 0 stands for a call that got no
 * answer.
 */
const requests = () =>
  server.faults.log
    .filter(({ path }) => path.startsWith("/sync"))
    .map(({ method, path, status }) => `${method} ${path.replace("/sync/", "")} ${status}`);

it("sends one push for a burst of saves, a moment after the last, and another domain by itself", async () => {
  const app = await startQuiet();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  try {
    for (const bio of ["1", "2", "3"]) {
      await vi.advanceTimersByTimeAsync(200);
      await app.edit({ bio });
    }
    // The last save came at 600 ms, and the steps from here lead to 1600, 2090 and 2110. Nothing
    // sent at 2090 but the profile at 2110 puts the push about 1500 ms after that save. The
    // persona changed at 1600, so its own wait is still running.
    await vi.advanceTimersByTimeAsync(1000);
    await app.markQuestionnaireSkipped();
    await vi.advanceTimersByTimeAsync(490);
    expect(requests()).toEqual([]);
    await vi.advanceTimersByTimeAsync(20);
    await expect.poll(requests).toEqual(["PUT profile 200"]);
  } finally {
    vi.useRealTimers();
  }
});

it("asks for nothing but the pull at an entry with nothing to say", async () => {
  const app = await startQuiet();
  await app.bootstrapSync();
  expect(requests()).toEqual(["GET bootstrap 200"]);
});

it("knows while a user's data come to a phone that never had them", async () => {
  await startQuiet();
  const app = await startApp(server);
  const { isDataArriving, subscribeArrivals } = await import("./pull");
  const seen: boolean[] = [];
  subscribeArrivals(() => seen.push(isDataArriving()));
  await app.ensureApiSession();
  await app.bootstrapSync();
  // The guest's pull is not counted as an arrival. For the user's first pull, `countFirstPull`
  // emits once before it and once when it has ended, hence true and then false.
  expect(seen).toEqual([]);
  await app.logIn(ANNA);
  await app.bootstrapSync();
  expect(seen).toEqual([true, false]);
});

it("makes up on its return for an entry without a network", async () => {
  const app = await startQuiet();
  const other = await startApp(server);
  await other.logIn(ANNA);
  await other.edit({ bio: "在另一部手机上写的" });
  await other.pushUnsent();
  server.faults.add({ on: ".*", how: "cut" });
  // A failed pull leaves `lastPull` at the good one from the set-up, so its age alone would not
  // show that this entry missed something.
  await app.bootstrapSync();
  server.faults.clear();
  await app.resumeMemorySync();
  expect((await app.loadUserProfile()).bio).toBe("在另一部手机上写的");
  server.faults.log.length = 0;
  await app.resumeMemorySync();
  expect(requests()).toEqual([]);
});

it("sends what is unsent before it pulls", async () => {
  const app = await startQuiet();
  app.scheduleSyncPush("persona");
  await app.edit({ bio: "新" });
  await app.bootstrapSync();
  // The persona goes first because it was marked first; where the profile is edited first, as in
  // later tests, it leads.
  expect(requests()).toEqual(["PUT persona 200", "PUT profile 200", "GET bootstrap 200"]);
});

it("pulls once for a conflict over a copy that it never changed, and gives up on one that never ends", async () => {
  const app = await startQuiet();
  server.faults.add({ on: "PUT /sync/.*", status: 409 });
  // After the conflict and the pull nothing is marked unsent, so `push` answers "sent" without a
  // second PUT.
  expect(await app.pushDomain("profile")).toBe("sent");
  expect(requests()).toEqual(["PUT profile 409", "GET bootstrap 200"]);
  server.faults.log.length = 0;
  await app.edit({ bio: "新" });
  // Now the edit stays unsent, but the pull brings the same version again. `push` gives up there,
  // before its retries are used up.
  expect(await app.pushDomain("profile")).toBe("refused");
  expect(requests()).toEqual(["PUT profile 409", "GET bootstrap 200"]);
  server.faults.clear();
  await app.resumeMemorySync();
  expect(copiesOf(server, "profile")).toMatchObject([{ bio: "新" }]);
});

// With 409 each domain pulls for its conflict, and the last pull is the run's own. A 413 concerns
// one domain, so the next still gets its turn. With 503 or garbage the persona isn't tried any
// more, and a 401 ends even the pull.
it.each([
  ["PUT /sync/.*", { status: 409 }, ["PUT profile", "GET bootstrap", "PUT persona", "GET bootstrap", "GET bootstrap"]],
  ["PUT /sync/.*", { status: 413 }, ["PUT profile", "PUT persona", "GET bootstrap"]],
  [".* /sync/.*", { status: 503 }, ["PUT profile", "GET bootstrap"]],
  [".* /sync/.*", { how: "garbage" }, ["PUT profile", "GET bootstrap"]],
  [".* /sync/.*", { status: 401 }, ["PUT profile"]],
] as const)(
  "does not storm a server that answers %s with %j, and sends everything once it is well",
  async (on, fault, calls) => {
    const app = await startQuiet();
    await app.edit({ bio: "新" });
    await app.markQuestionnaireSkipped();
    server.faults.add({ on, ...fault });
    await app.bootstrapSync();
    expect(requests().map((line) => line.replace(/ \d+$/, ""))).toEqual(calls);
    server.faults.clear();
    // The refused session may be gone, and nothing could be sent without one.
    if (!(await app.getApiToken())) await app.logIn(ANNA);
    await app.bootstrapSync();
    expect(copiesOf(server, "profile")).toMatchObject([{ bio: "新" }]);
    expect(copiesOf(server, "persona")).toMatchObject([{ skippedAt: expect.any(String) }]);
  },
);

it("goes on in a new session when the server refuses a guest's", async () => {
  const app = await startQuiet(false);
  const refused = await app.getApiToken();
  await app.edit({ bio: "新" });
  server.faults.add({ on: "PUT /sync/.*", times: 1, status: 401 });
  await app.bootstrapSync();
  expect(await app.getApiToken()).not.toBe(refused);
  expect((await app.loadUserProfile()).bio).toBe("新");
  await app.bootstrapSync();
  // `toMatchObject` also compares the length of arrays, so there must be exactly one copy.
  expect(copiesOf(server, "profile")).toMatchObject([{ bio: "新" }]);
});

it("does not take an edit for sent that was made while the push was on its way", async () => {
  const app = await startQuiet();
  await app.edit({ bio: "一" });
  const send = globalThis.fetch;
  // The edit lands after `send` has noted the revision and collected the first text. The revision
  // no longer fits when the answer comes, so the domain stays unsent and `pushUnsent` has
  // something to send.
  const spy = vi.spyOn(globalThis, "fetch").mockImplementationOnce(async (...call) => {
    await app.edit({ bio: "二" });
    return send(...call);
  });
  await app.pushDomain("profile");
  spy.mockRestore();
  await app.pushUnsent();
  expect(copiesOf(server, "profile")).toMatchObject([{ bio: "二" }]);
});

it("does not take a change for sent that was only on its way into the storage", async () => {
  const app = await startQuiet();
  const { storeWatcher } = await import("@/core/storeRegistry");
  // The push falls between the announcement of a write and its end, when the collected data may
  // still lack the change.
  await storeWatcher()?.willStore("profile");
  await app.pushDomain("profile");
  storeWatcher()?.stored("profile");
  expect(await app.holdsUnsentEdit("profile")).toBe(true);
});

it("ends a run without a network at its first request, and tries everything after a failed pull", async () => {
  const app = await startQuiet();
  const offline = vi.spyOn(globalThis, "fetch").mockRejectedValue(new TypeError("offline"));
  await app.pushAllDomains();
  expect(offline).toHaveBeenCalledTimes(1);
  offline.mockRestore();
  // Used up by the first pull, so the closing one succeeds. Nothing was edited here: it is the
  // failed pull that makes all open domains go out.
  server.faults.add({ on: "GET /sync/bootstrap", times: 1, status: 503 });
  await app.bootstrapSync();
  const open = [
    "profile",
    "persona",
    "dream_diary",
    "dream_bottles",
    "interpret",
    "standin",
    "bedtime_story",
    "voice_prefs",
    "garden_seeds",
    "sleep_atlas",
  ];
  const pushes = open.map((domain) => `PUT ${domain} 200`);
  expect(requests()).toEqual(["GET bootstrap 503", ...pushes, "GET bootstrap 200"]);
});

// A push that times out is "late" and the run goes on with the next domain. A pull that times out
// sets `isUnanswered` on the scope, and `pullBootstrap` then returns false without asking again.
it.each([
  [
    "a domain, and holds up no other with it",
    "PUT /sync/profile",
    ["PUT profile 0", "PUT persona 200", "GET bootstrap 200"],
  ],
  [
    "the pull, and asks for no other in that run",
    "GET /sync/bootstrap",
    ["PUT profile 200", "PUT persona 200", "GET bootstrap 0"],
  ],
])("waits two minutes for %s", async (_name, on, calls) => {
  const app = await startQuiet();
  await app.edit({ bio: "新" });
  await app.markQuestionnaireSkipped();
  server.faults.add({ on, how: "hang" });
  const calling = vi.spyOn(globalThis, "fetch");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const run = app.bootstrapSync();
  const path = on.replace(/^\w+ /, "");
  // The time limit starts with the request; time advanced before that would not count towards the
  // 120 seconds.
  await vi.waitFor(() => expect(calling).toHaveBeenCalledWith(expect.stringContaining(path), expect.anything()));
  await vi.advanceTimersByTimeAsync(110_000);
  expect(requests().filter((line) => line.endsWith(" 0"))).toEqual([]);
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  await run;
  calling.mockRestore();
  await expect.poll(requests).toEqual(calls);
});

it("sends and takes nothing that a guest or a missing consent keeps apart", async () => {
  const app = await startQuiet(false);
  const collected: string[] = [];
  const applied: string[] = [];
  for (const domain of SYNC_DOMAINS) {
    app.registerSyncDomain(domain, {
      // `push` returns the new length, so each domain has a number to send. As `accepts` lets
      // everything through, only the gates can hold a domain back.
      collect: () => collected.push(domain),
      accepts: () => true,
      apply: () => void applied.push(domain),
    });
  }
  const open = SYNC_DOMAINS.filter((domain) =>
    ["profile", "persona", "dream_", "interpret", "standin", "bedtime", "voice", "garden", "sleep_atlas"].some((name) =>
      domain.startsWith(name),
    ),
  );
  await app.pushAllDomains();
  expect(collected).toEqual(open);
  const [guest] = server.store.list<{ domain: string }>("domain", "guest:");
  // The owner contains a colon itself, so the key is cut at the last one: "guest:abc:profile"
  // gives "guest:abc".
  const owner = guest?.key.slice(0, guest.key.lastIndexOf(":"));
  for (const domain of SYNC_DOMAINS) {
    // The version has to be new to the phone: `applyBlob` skips a settled domain whose version it
    // already has from this session.
    server.store.set("domain", `${owner}:${domain}`, { domain, version: 9, data: domain });
  }
  await app.pullBootstrap();
  expect(applied.sort()).toEqual([...open].sort());
});

it("takes nothing from an answer that is another owner's", async () => {
  const app = await startQuiet();
  const domains = [{ domain: "profile", version: 7, data: { bio: "another" } }];
  // The type fits and the version would be news, so it is the foreign `ownerId` that makes
  // `fetchAndApply` stop before it reads any domain.
  server.faults.add({ on: "GET /sync/bootstrap", body: { ownerId: "x", ownerType: "user", domains }, status: 200 });
  expect(await app.pullBootstrap()).toBe(false);
  expect((await app.loadUserProfile()).bio).not.toBe("another");
});
