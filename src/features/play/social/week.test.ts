/*
 * Runs the social features of simulated phones against a real server in the same process. Each
 * test gets a new server; live() creates a user there, starts a phone with its own copy of the
 * modules and logs in. The tests then act through the phone's functions and look at the answers,
 * the phone's state or the server's store. Strangers are steered over a control path, and faults
 * refuse requests or lose their answers. Within a test the steps build on each other, so balances,
 * counts and the clock depend on their order.
 */
import { type RunningServer, startServer } from "@server/app";
import { removeUser } from "@server/removeUser";
import { CODE, type Disk } from "@tests/phones";
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { HOUR_MS, MINUTE_MS } from "@/core/time";
import type { PostContent } from "./api/types";

const PHOTO = new Uint8Array([0xff, 0xd8, 0xff, 0xda, 0, 2, 1, 0xff, 0xd9]);
const ANNA = "13800138000";
const BEN = "13900139000";

let server: RunningServer;
vi.spyOn(console, "warn").mockImplementation(() => {});
vi.spyOn(console, "log").mockImplementation(() => {});

beforeEach(async () => {
  // A Monday, so the week's key is this very date. Only Date is faked: timers stay real, or
  // requests and polling would hang.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-06-08T09:00:00+08:00") });
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  await server.close();
  vi.useRealTimers();
});

const control = (path: string, body: object) =>
  fetch(`${server.url}/_control/${path}`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(body),
  });
const steer = (body: object) => control("strangers", body);

/** A phone with the session and this feature alone: the whole app takes seconds to start. */
async function startPhone() {
  // New module instances give each phone its own session and stores, so two can live in one test.
  // Phones must be started one after another: a second reset during these imports would mix their
  // modules.
  vi.resetModules();
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", server.url);
  // Address and disk are set before the imports, so that modules which read them while loading
  // find this phone's.
  (globalThis as { phoneDisk?: Disk }).phoneDisk = new Map();
  const [{ joinSession }, { resetLocalAccountData }, login, { phone }] = await Promise.all([
    import("@/features/user/account/sessionHooks"),
    import("@/features/user/account/accountReset"),
    import("@/features/user/account/loginActions"),
    import("@simulator/phone"),
  ]);
  // The session gets the reset before anybody logs in; the tests that change users count on the
  // former user's data being gone.
  joinSession({ resetLocalAccountData });
  phone.disk.mount();
  return {
    disk: phone.disk,
    // Works for a second user on the same phone too. The code is the one that the server was
    // started with.
    async logIn(number: string) {
      await login.requestLoginSmsCode(number);
      await login.loginWithPhoneSms(number, CODE);
    },
    ...(await import("./api/feedApi")),
    ...(await import("./api/bottleApi")),
    ...(await import("./posts/discoverPost")),
    ...(await import("./posts/uploadImages")),
    ...(await import("./squad/squadStore")),
    ...(await import("./nights/publishedNights")),
    ...(await import("@/features/user/account/captures")),
    ...(await import("@/features/user/account/session")),
    ...(await import("@/features/user/energy/energyClient")),
    ...(await import("@/features/user/profile/profileStore")),
  };
}

/**
 * The nickname is set on both sides: on the server before the login, and in the phone's profile
 * after it.
 */
async function live(number: string, nickname: string) {
  await control("users", { phone: number, nickname });
  const phone = await startPhone();
  await phone.logIn(number);
  await phone.saveUserProfile({ ...(await phone.loadUserProfile()), nickname });
  return phone;
}

const said = (text: string, more: Partial<PostContent> = {}): PostContent => ({
  text,
  mood: null,
  sleepDuration: "",
  images: [],
  badge: "",
  ...more,
});
/**
 * Unwraps an answer, or throws its error code, so that a refused call fails the test where it
 * happened.
 */
const dataOf = <T>(answer: { ok: true; data: T } | { ok: false; error: string }): T => {
  if (!answer.ok) throw new Error(answer.error);
  return answer.data;
};
/**
 * Moves the phones' and the server's time together, as both read the same faked Date.
 */
const turnClock = (time: string) => vi.setSystemTime(new Date(time));
it("carries two people through a week: posts, bottles, a tip, and the circle's shares on Monday", async () => {
  const anna = await live(ANNA, "小安");
  const ben = await live(BEN, "本");
  const joined = await anna.joinSleepSquad("早醒型", "early_wake");
  // Three strangers are in the circle already: Anna makes four, and Ben, who names no concern,
  // comes to the same one as the fifth.
  expect(joined).toMatchObject({ ok: true, squad: { weekKey: "2026-06-08", sleepType: "早醒型", memberCount: 4 } });
  expect(await ben.joinSleepSquad("早醒型")).toMatchObject({ ok: true, squad: { memberCount: 5 } });

  // Members of a circle read each other.
  const photo = "file:///phone/cache/photo.jpg";
  await anna.disk.write(photo, PHOTO);
  const images = await anna.uploadSocialImages([photo]);
  // An address outside the server. Ben is shown one picture, so this one must have been dropped on
  // the way.
  const foreign = "https://count.cn/readers.png";
  const post = dataOf(
    await anna.createFeedPost("check_in", said("睡得很沉", { nightDate: "2026-06-07", images: [...images, foreign] })),
  );
  // The post names the night by its full date, this call by MM-DD. It must count once:
  // userCheckInDates holds a single entry further down.
  await anna.markNightPublishedOnDiscover("06-07");
  const { posts } = dataOf(await ben.fetchFeed());
  const shown = posts.map((sent) => ben.adaptRemotePost(sent));
  expect(shown[0]).toMatchObject({ name: "小安", content: "睡得很沉", images: [{ uri: server.url + images[0] }] });
  expect((await fetch(shown[0]?.images[0]?.uri ?? "")).headers.get("Content-Type")).toBe("image/jpeg");

  const id = String(post.id);
  expect(await ben.toggleLikePost(id, true)).toMatchObject({ data: true });
  expect(await ben.createFeedComment(id, "羡慕")).toMatchObject({ ok: true });
  expect(dataOf(await anna.fetchFeedComments(id))).toEqual([{ name: "本", text: "羡慕" }]);
  expect(await ben.reportFeedPost(id, "spam")).toMatchObject({ data: { isDuplicate: false } });
  const author = String(post.userId);
  expect(await ben.toggleFollowUser(author, true)).toMatchObject({
    data: { followed: true, counts: { followers: 1 } },
  });

  // 3 each for liking, answering a bottle and so on; the tip is booked once.
  const sent = dataOf(await anna.sendBottle("水还没凉", "平静"));
  // With the strangers away the draw is certain: Ben gets Anna's bottle, and Anna gets null rather
  // than her own.
  await steer({ away: true });
  expect(dataOf(await ben.pickRandomBottle())).toMatchObject({ id: sent.id, content: "水还没凉", moodTags: ["平静"] });
  expect(dataOf(await anna.pickRandomBottle())).toBeNull();
  expect(await ben.replyToBottle(sent.id, "我也听见了")).toMatchObject({ ok: true });
  expect(dataOf(await anna.fetchSentBottles())).toMatchObject([{ id: sent.id, content: "水还没凉" }]);
  expect(dataOf(await anna.fetchBottleReplies(sent.id))).toMatchObject([{ content: "我也听见了" }]);
  // Replies are for the bottle's sender; even Ben, who wrote one, gets a 404.
  expect(await ben.fetchBottleReplies(sent.id)).toMatchObject({ ok: false, status: 404 });
  // Polled, since the last booking may come after the answer. With 9 a tip of 10 is too much, and
  // one of 5 leaves 4; the same tip under the key "b" again takes nothing.
  await expect.poll(async () => (await ben.fetchEnergyAccount())?.balance).toBe(9);
  expect(await ben.tipFeedPost(id, 10, "a")).toMatchObject({ ok: false, error: "not_enough_energy" });
  expect(await ben.tipFeedPost(id, 5, "b")).toMatchObject({ data: { isDuplicate: false } });
  expect(await ben.tipFeedPost(id, 5, "b")).toMatchObject({ data: { isDuplicate: true } });
  expect((await ben.fetchEnergyAccount())?.balance).toBe(4);
  expect(await anna.tipFeedPost(id, 1, "c")).toMatchObject({ ok: false, error: "own_post" });

  // Anna shares a night more and writes on two days; a second post of a day counts for nothing.
  await anna.createFeedPost("milestone", said("今天早点睡"));
  await anna.createFeedPost("milestone", said("真的要早点睡"));
  turnClock("2026-06-09T22:00:00+08:00");
  await anna.createFeedPost("milestone", said("又是一天"));
  await ben.createFeedPost("milestone", said("我也在这里"));
  // Lifts the circle just over its target: 3 × 39 + 3 + 1 = 121 of 120.
  await steer({ deeds: 39 });
  await expect.poll(async () => (await anna.loadSleepSquad())?.myCount).toBe(3);
  const squad = await anna.loadSleepSquad();
  // 39 each of three strangers, 3 of Anna and 1 of Ben are 121: 500 × 39 / 121 = 161.16, 12.40 and 4.13.
  const rows = squad?.leaderboard.map(({ alias, contributionCount, estimatedSe }) => [
    alias,
    contributionCount,
    estimatedSe,
  ]);
  // The first three rows are the strangers, who are level. Rounded down, all shares make 499, and
  // the one left goes to Anna's remainder of 0.40: 13 instead of 12.
  expect(rows?.slice(3)).toEqual([["小安", 3, 13], ["本", 1, 4]]); // biome-ignore format: a table
  expect(squad).toMatchObject({ userCheckInDates: ["2026-06-07"], myRank: 4, poolOpened: true, settled: false });

  // Ten minutes into the next Monday. The old circle is still shown, now settled, as long as its
  // share waits.
  turnClock("2026-06-15T00:10:00+08:00");
  expect(await anna.loadSleepSquadState()).toMatchObject({ pendingClaim: { rewardSe: 13 }, squad: { settled: true } });
  const before = (await anna.fetchEnergyAccount())?.balance ?? 0;
  // Both presses share one call and so one answer. Two separate calls would leave the second with
  // nothing to claim, as the next call shows, and the balance must rise by 13 only once.
  const [one, other] = await Promise.all([anna.claimSquadWeeklyReward(), anna.claimSquadWeeklyReward()]);
  expect([one.rewardSe, other]).toEqual([13, one]);
  expect(await anna.claimSquadWeeklyReward()).toMatchObject({ ok: false, message: "没有可领取的分成" });
  expect((await anna.fetchEnergyAccount())?.balance).toBe(before + 13);
  expect(await anna.loadSleepSquadState()).toMatchObject({ squad: null, joinStatus: "none", pendingClaim: null });
  // The claim has cleared the old week, so the new one can be joined; leaving it then bars the
  // user until the week is over.
  expect(await anna.joinSleepSquad("早醒型")).toMatchObject({ ok: true, squad: { weekKey: "2026-06-15" } });
  expect(await anna.leaveSleepSquad()).toBe(true);
  const blocked = "本周已退出眠友圈，不能再加入";
  expect(await anna.joinSleepSquad("早醒型")).toEqual({ ok: false, message: blocked });
  expect(await anna.loadSleepSquadState()).toMatchObject({ joinStatus: "blocked", joinMessage: blocked });

  // A user who deletes his account leaves nothing behind.
  removeUser(server.store, author);
  // Searches whole records as text, so the id is also found where somebody else's record mentions
  // it.
  const traces = (kind: string) => JSON.stringify(server.store.list(kind)).includes(author);
  const kinds = "post comment like follow tip report picture bottle bottleReply squad squadShare squadNight squadLeft";
  expect(kinds.split(" ").filter(traces)).toEqual([]);
});

// Without keys the server can't tell a repeated request from a new one. The phone itself has to
// find out whether a write arrived whose answer was lost, and must not send it twice.
it("looks for what went unheard, where the server heeds no keys", async () => {
  const anna = await live(ANNA, "小安");
  // The phone's clock is an hour ahead.
  server.store.set("clock", "ahead", -HOUR_MS);
  await anna.fetchFeed();
  await steer({ away: true });
  // Kept before the spy takes its place; otherwise the mock would call itself.
  const send = globalThis.fetch;
  const keyless = vi.spyOn(globalThis, "fetch").mockImplementation((address, init) => {
    const { "Idempotency-Key": _, ...headers } = (init?.headers ?? {}) as Record<string, string>;
    return send(address, { ...init, headers });
  });
  // Restored even when an expectation fails, so that later tests send their keys again.
  onTestFinished(() => keyless.mockRestore());
  // Read from the server's store: what counts is what arrived, not what the phone shows.
  const told = () => server.store.list<{ content: { text: string } }>("post").map(({ value }) => value.content.text);
  // Spoils the next matching request only. By default the server does its work and the answer is
  // cut off; a status instead refuses the request. The minute that passes sets the new try apart
  // from what was written earlier.
  function lose(on: string, how: object = { how: "cut" }) {
    server.faults.add({ on, times: 1, ...how });
    vi.setSystemTime(Date.now() + MINUTE_MS);
  }
  lose("POST /social/feed");
  expect(await anna.createFeedPost("milestone", said("晚安，世界"))).toMatchObject({ ok: false, status: 0 });
  // Twenty others have written since.
  for (let others = 0; others < 25; others++) await steer({ away: false, post: "早" });
  // The same words again: the phone has to find its first post beneath 25 newer ones and take that
  // as the answer, so the server holds one copy.
  const { id } = dataOf(await anna.createFeedPost("milestone", said("晚安，世界")));
  await steer({ away: true });
  expect(told().filter((text) => text === "晚安，世界")).toHaveLength(1);
  // A post whose answer arrived may be said again.
  await anna.createFeedPost("milestone", said("晚安，世界"));
  expect(told().filter((text) => text === "晚安，世界")).toHaveLength(2);

  lose("POST /social/bottles");
  // The awaits in the list run in order, so the second throw starts after the first has failed. It
  // returns the bottle that is there already.
  const thrown = [await anna.sendBottle("水还没凉", "平静"), await anna.sendBottle("水还没凉", "平静")];
  expect(thrown).toMatchObject([{ ok: false }, { ok: true, data: { content: "水还没凉" } }]);
  expect(server.store.list("bottle")).toHaveLength(1);

  const comments = `/social/feed/${id}/comments`;
  const count = async () => dataOf(await anna.fetchFeedComments(String(id))).length;
  lose(`POST ${comments}`);
  // The first try loses its answer, the second finds the comment in place; the count stays at 1.
  for (const isHeard of [false, true]) expect((await anna.createFeedComment(String(id), "好")).ok).toBe(isHeard);
  expect(await count()).toBe(1);
  // Somebody of the same name has said the same long before: this comment never arrived.
  lose(`POST ${comments}`, { status: 503 });
  for (const isHeard of [false, true]) expect((await anna.createFeedComment(String(id), "好")).ok).toBe(isHeard);
  // Had the phone taken the older comment for its own, the count would still be 1.
  expect(await count()).toBe(2);
});

it("tells the circle later of a night that it didn't hear of", async () => {
  const anna = await live(ANNA, "小安");
  await steer({ away: true });
  await anna.joinSleepSquad("早醒型");
  // Two refusals, each used once: recording the night meets the 503, the next load the 429.
  // Neither counts as heard, so the night stays in owedNights.
  for (const status of [503, 429]) server.faults.add({ on: "POST /social/squad/check-in", times: 1, status });
  // The phone counts the night by itself meanwhile, though the server has stored nothing.
  expect(await anna.recordSquadUserCheckIn("2026-06-07")).toMatchObject({
    myCount: 1,
    userCheckInDates: ["2026-06-07"],
  });
  await anna.loadSleepSquad();
  expect(server.store.list("squadNight")).toEqual([]);
  // No fault is left, so this load delivers the night before it asks for the circle, and the count
  // comes from the server.
  expect(await anna.loadSleepSquad()).toMatchObject({ myCount: 1, userCheckInDates: ["2026-06-07"] });
  expect(server.store.list("squadNight")).toHaveLength(1);
});

it("says how the circle took it, though the answer was lost", async () => {
  const anna = await live(ANNA, "小安");
  const joined = await anna.joinSleepSquad("早醒型");
  // The check of ok is needed for the type: only a successful join has a squad.
  const share = { squadId: joined.ok && joined.squad.id, rewardSe: 13 };
  // Puts a share of the week before straight into the store, so no week has to be played through
  // first.
  server.store.set("squadShare", `${await anna.getApiSubjectId()}:2026-06-01`, share);
  expect(await anna.loadSleepSquadState()).toMatchObject({ pendingClaim: { rewardSe: 13 } });
  // One cut is for the claim, one for leaving. Only POST is matched, so the phone can still ask
  // how things stand.
  server.faults.add({ on: "POST /social/squad/.*", times: 2, how: "cut" });
  // After the lost answer the phone asks again and finds no claim waiting, which means paid. The
  // 13 comes from the claim it knew before.
  expect(await anna.claimSquadWeeklyReward()).toEqual({ ok: true, message: "领取成功", rewardSe: 13 });
  expect(await anna.leaveSleepSquad()).toBe(true);
  // Leaving went unheard, so the phone didn't write this status itself: it came with the state it
  // asked for afterwards.
  expect(anna.sleepSquad.get()).toMatchObject({ squad: null, joinStatus: "blocked" });
});

it("brings a stranger's echo after a while, and what tests let strangers do", async () => {
  const anna = await live(ANNA, "小安");
  const { id } = dataOf(await anna.sendBottle("水还没凉", "平静"));
  const echoes = async () => {
    await anna.fetchSentBottles();
    return dataOf(await anna.fetchBottleReplies(id)).length;
  };
  expect(await echoes()).toBe(0);
  // Five minutes later one reply has come by itself; the steered one below arrives at once and
  // makes two.
  turnClock("2026-06-08T09:05:00+08:00");
  expect(await echoes()).toBe(1);
  await steer({ reply: "愿你好眠", post: "今晚的风很轻", bottle: "一盏灯" });
  expect(await echoes()).toBe(2);
  const told = dataOf(await anna.fetchFeed()).posts.map((post) => anna.adaptRemotePost(post).content);
  expect(told).toHaveLength(4);
  expect(told[0]).toBe("今晚的风很轻");
  // Null and undefined both start at the newest post. Four posts in pages of 3 leave one for the
  // cursor, and then there is no further page.
  const [first, rest] = [dataOf(await anna.fetchFeed(null, 3)), await anna.fetchFeed(undefined, 1)];
  expect(dataOf(await anna.fetchFeed(first.nextCursor, 3))).toMatchObject({ posts: [{}], nextCursor: null });
  expect(rest).toMatchObject({ data: { posts: [{ id: first.posts[0]?.id }] } });
});

it("says what failed as failed: refused, unreachable or silent", async () => {
  const anna = await live(ANNA, "小安");
  // Without a number of times the fault stays until it is cleared.
  server.faults.add({ on: ".* /social/.*", status: 503 });
  expect(await anna.joinSleepSquad("早醒型")).toEqual({ ok: false, message: "加入眠友圈失败，请稍后重试" });
  expect(await anna.fetchFeedComments("1")).toMatchObject({ ok: false, status: 503 });
  expect(await anna.pickRandomBottle()).toMatchObject({ ok: false });
  server.faults.clear();
  expect((await anna.joinSleepSquad("早醒型")).ok).toBe(true);
  server.faults.add({ on: "POST /social/squad/leave", status: 503 });
  // The phone looks again after the refusal and still finds the circle, so it reports that leaving
  // failed.
  expect(await anna.leaveSleepSquad()).toBe(false);
  server.faults.add({ on: "GET /social/squad/current", status: 503 });
  // The server can't be asked, so the phone falls back on the circle it has kept, which is still
  // of this week.
  expect(await anna.loadSleepSquadState()).toMatchObject({ joinStatus: "joined", squad: { sleepType: "早醒型" } });

  const photos = ["a", "b", "c"].map((name) => `/phone/cache/${name}.PNG`);
  for (const photo of photos) await anna.disk.write(`file://${photo}`, PHOTO);
  // The faults are used in order. The first address only lacks its leading slash and is mended;
  // the second climbs out of its folder and is refused.
  server.faults.add({ on: "POST /social/uploads/images", times: 1, body: { url: "uploads/1.png" } });
  server.faults.add({ on: "POST /social/uploads/images", times: 1, body: { url: "uploads/../1.png" } });
  expect(await anna.uploadSocialImages(photos)).toEqual(["/uploads/1.png"]);
  // Two uploads for three photos: after the refused address the third isn't tried.
  expect(server.faults.log.filter(({ path }) => path === "/social/uploads/images")).toHaveLength(2);
  // These are on a server already, so their addresses are only put in order: http becomes https,
  // and a missing slash is added. A relative path of another kind gives null.
  const known = ["http://x.cn/a.png", "uploads/a.png"];
  expect(await anna.uploadSocialImages(known)).toEqual(["https://x.cn/a.png", "/uploads/a.png"]);
  expect(await anna.uploadSocialImage("relative/a.png")).toBeNull();

  await anna.clearApiSession();
  expect(await anna.fetchFeed()).toMatchObject({ ok: false, error: "no_session" });
});

it("posts nothing under the next user's name, who logs in while photos go up", async () => {
  const phone = await live(ANNA, "小安");
  // Taken while Anna is logged in and handed to each later call, which can thus tell that its user
  // has gone.
  const session = (await phone.captureApiUserSession()) ?? undefined;
  const photos = ["a", "b"].map((name) => `file:///phone/cache/${name}.png`);
  for (const photo of photos) await phone.disk.write(photo, PHOTO);
  const first = await phone.uploadSocialImages(photos.slice(0, 1), undefined, session);
  await phone.logIn(BEN);
  // Ben is logged in by now, so Anna's session uploads nothing more, and the post with her earlier
  // picture is refused as well.
  expect(await phone.uploadSocialImages(photos, undefined, session)).toEqual([]);
  expect(await phone.createFeedPost("milestone", said("晚安", { images: first }), session)).toMatchObject({
    ok: false,
  });
  expect(server.store.list("post")).toEqual([]);
});

type Phone = Awaited<ReturnType<typeof live>>;
// Each row pairs a path with the action that calls it; the path also fills the test's name.
it.each<[string, (phone: Phone) => Promise<unknown>]>([
  ["/social/squad/current", (phone) => phone.loadSleepSquadState()],
  ["/social/squad/join", (phone) => phone.joinSleepSquad("早醒型")],
  ["/social/squad/leave", (phone) => phone.leaveSleepSquad()],
  ["/social/squad/check-in", (phone) => phone.markNightPublishedOnDiscover("2026-06-07")],
  ["/social/squad/claim", (phone) => phone.claimSquadWeeklyReward()],
])("leaves nothing of one user to the next, who logs in while %s is under way", async (path, act) => {
  const phone = await live(ANNA, "小安");
  await phone.joinSleepSquad("早醒型");
  // Gives Anna's circle a night, so there is something that could be left behind.
  await phone.recordSquadUserCheckIn("2026-06-06");
  const send = globalThis.fetch;
  let isAnswered = false;
  const meanwhile = vi.spyOn(globalThis, "fetch").mockImplementation(async (address, init) => {
    // Only the first request to the path is held up: Ben logs in before it goes out, and its
    // answer reaches a phone that is his. The login's own requests have other addresses and pass
    // straight through.
    if (address !== server.url + path || isAnswered) return send(address, init);
    await phone.logIn(BEN);
    const answer = await send(address, init);
    isAnswered = true;
    return answer;
  });
  await act(phone);
  // An action may return before its request is answered, so the test waits for the answer itself.
  await expect.poll(() => isAnswered).toBe(true);
  await phone.fetchFeed();
  meanwhile.mockRestore();
  // Checked twice: here as the late answer left the phone, and below after asking the server as
  // Ben.
  expect(phone.sleepSquad.get()).toMatchObject({ squad: null, joinStatus: "none" });
  expect(await phone.loadPublishedNights()).toEqual([]);
  expect(await phone.loadSleepSquadState()).toMatchObject({ squad: null, joinStatus: "none" });
});
