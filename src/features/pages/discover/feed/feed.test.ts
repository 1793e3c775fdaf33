/*
 * Drives the feed's modules against a server started for each test, on a simulated phone whose
 * toasts, alerts and picture picker are replaced. startPhone loads the modules afresh, so each
 * phone has its own feed, drafts and session. The tests act through that phone, make answers late,
 * lost or refused through server.faults, and then compare what the server stored or logged with
 * what the phone shows and what the user was told.
 */
import { type RunningServer, startServer } from "@server/app";
import { moveEnergy, readEnergy } from "@server/energy";
import { CODE, type Disk } from "@tests/phones";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { credit } from "@/features/user/energy/energyRules";

const ANNA = "13800138000";
const BEN = "13900139000";
/** What the user was told, in this order. */
const told = vi.hoisted(() => [] as string[]);
/**
 * Hoisted because vi.mock is lifted above ordinary declarations; a test sets the pictures that the
 * next pick will return.
 */
const picked = vi.hoisted(() => ({ pictures: [] as { uri: string }[] }));
vi.mock("@/ui/Toast", () => ({ showToast: (text: string) => void told.push(text) }));
// Only the title of an alert is recorded, so expectations on told name titles, not the longer
// texts.
vi.mock("@/platform/alert", () => ({ alert: (title: string) => void told.push(title) }));
vi.mock("@/platform/imagePicker", () => ({ pickPictures: async (limit: number) => picked.pictures.slice(0, limit) }));
vi.spyOn(console, "warn").mockImplementation(() => {});
vi.spyOn(console, "log").mockImplementation(() => {});

let server: RunningServer;
beforeEach(async () => {
  // Emptied in place, since the mocks above hold on to this very array.
  told.length = 0;
  server = await startServer({ fixedCode: CODE });
});
afterEach(() => server.close());

/** A phone with the session and the feed alone: the whole app takes seconds to start. */
async function startPhone() {
  // The reset, the server's address and the empty disk all come before the imports. Without the
  // reset a second phone would share its feed and session with the first.
  vi.resetModules();
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", server.url);
  (globalThis as { phoneDisk?: Disk }).phoneDisk = new Map();
  const [{ joinSession }, { resetLocalAccountData }, login, { phone }] = await Promise.all([
    import("@/features/user/account/sessionHooks"),
    import("@/features/user/account/accountReset"),
    import("@/features/user/account/loginActions"),
    import("@simulator/phone"),
  ]);
  joinSession({ resetLocalAccountData });
  phone.disk.mount();
  await (await import("./publish/drafts")).drafts.load();
  // These modules are loaded after the same reset, so they work on one feed together, and what one
  // changes can be read through another.
  const app = {
    disk: phone.disk,
    ...(await import("./feedState")),
    ...(await import("./loadFeed")),
    ...(await import("./likes")),
    ...(await import("./comments")),
    ...(await import("./tips")),
    ...(await import("./publish/drafts")),
    ...(await import("./publish/photos")),
    ...(await import("./publish/publishPost")),
    ...(await import("@/features/talk/chat/routing/alarmCard")),
    ...(await import("@/features/talk/chat/routing/dismissDanger")),
    ...(await import("@/features/user/account/session")),
    ...(await import("@/platform/kv")),
  };
  return {
    ...app,
    async logIn(number = ANNA) {
      await login.requestLoginSmsCode(number);
      await login.loginWithPhoneSms(number, CODE);
      await app.loadFeed();
    },
    write: (publishText: string) => app.changeDraft({ publishText }),
    // Reads the feed anew at each call. A post that a test keeps stays as it was, because
    // changePost puts a new object in its place.
    first: () => app.getFeed().posts[0]!,
  };
}

/**
 * Compares the whole path, so "POST /social/feed" counts posts but not the comments, likes and
 * tips below /social/feed/.
 */
const callsTo = (path: string) => server.faults.log.filter((call) => `${call.method} ${call.path}` === path);
const uploads = () => callsTo("POST /social/uploads/images").length;

it("pays once what is pressed twice, and what is pressed again after a lost answer", async () => {
  const anna = await startPhone();
  await anna.logIn();
  const user = (await anna.getApiSubjectId()) ?? "";
  // The balance begins at 100, so one paid tip must leave 90 and a second one 80.
  moveEnergy(server.store, user, credit(readEnergy(server.store, user), 100), {
    type: "earn",
    amount: 100,
    description: "",
  });
  const { id } = anna.first();

  server.faults.add({ on: "POST /social/feed/.*", how: "cut", times: 1 });
  // Both are false: the first press loses its answer, and the second finds the deed already
  // running.
  expect(await Promise.all([anna.confirmTip(id, 10), anna.confirmTip(id, 10)])).toEqual([false, false]);
  // The same tip pressed again is answered as paid, and the balance of 90 shows that the server
  // took the energy once.
  expect(await anna.confirmTip(id, 10)).toBe(true);
  expect(readEnergy(server.store, user).balance).toBe(90);
  // The next tip is another one, though of the same size.
  expect(await anna.confirmTip(id, 10)).toBe(true);
  expect(readEnergy(server.store, user).balance).toBe(80);
  expect(told).toEqual(["打赏失败", "打赏成功", "打赏成功"]);
  // After two tips 80 is left, so 1000 can't be paid.
  expect(await anna.confirmTip(id, 1000)).toBe(false);
});

it("keeps a post until it is published, whatever the server, a closed sheet or a login do to it", async () => {
  const anna = await startPhone();
  await anna.ensureApiSession();
  await anna.loadFeed();
  // A session alone is not enough for the feed: it needs a user who has logged in.
  expect(anna.getFeed().load).toBe("auth_required");
  anna.write("雨声很大");
  await anna.publishPost();
  anna.write("雨声很大，睡得很好");
  (await import("../join")).discover.onLeave?.();
  // Waits for the drafts' pending writes, so that the text is looked for only after it had its
  // chance to reach the disk.
  await anna.drafts.drain();
  expect(await anna.kv.getItem("@velmo_discover_drafts")).toContain("睡得很好");
  anna.leaveDraft();
  expect([told, anna.getFeed().posts]).toEqual([["请先登录再发布，草稿已保留"], []]);
  // The whole shell goes, and comes back with a user.
  anna.forgetFeed();
  await anna.logIn();
  // The draft written before the login is open again, with its later words and not those of the
  // refused try.
  expect(anna.drafts.get().open.publishText).toBe("雨声很大，睡得很好");

  picked.pictures = ["a", "b", "c"].map((name) => ({ uri: `file:///phone/cache/${name}.jpg` }));
  const develop = (index: number) =>
    anna.disk.write(picked.pictures[index]?.uri ?? "", new Uint8Array([0xff, 0xd8, 0xff, 0xda, 0, 2, 1, 0xff, 0xd9]));
  // Only the first two photos get a file. The third has a name but nothing to read until it is
  // developed further down.
  await develop(0);
  await develop(1);
  await anna.pickPhotos();
  // Closed while its photos go up, nothing is posted.
  server.faults.add({ on: "POST /social/uploads/images", delayMs: 200, times: 1 });
  const publishing = anna.publishPost();
  // Waiting for this toast makes sure that the stop comes while a photo is on its way, not before
  // the upload began.
  await expect.poll(() => told.at(-1)).toBe("正在上传图片…");
  anna.stopUpload(anna.drafts.get().open.id);
  anna.leaveDraft();
  await publishing;
  expect(told.at(-1)).toBe("还没有发布，草稿已保留");

  // The third photo can't be read; what has arrived doesn't go up again.
  await expect.poll(uploads).toBe(1);
  await anna.publishPost();
  // The third photo has no file, so nothing is posted although the others could be sent.
  expect([told.at(-1), uploads()]).toEqual(["图片未全部上传成功，草稿已保留", 3]);
  await develop(2);
  // The post arrives, but its answer is lost: the next press finds it there.
  server.faults.add({ on: "POST /social/feed", how: "cut", times: 1 });
  await Promise.all([anna.publishPost(), anna.publishPost()]);
  // The count goes from 3 to 4 over two presses: the third photo went up once, and the first two
  // were not sent again.
  expect([told.at(-1), uploads()]).toEqual(["网络不可用，发布草稿已保留", 4]);
  await anna.publishPost();
  const posts = server.store.list<{ content: { text: string } }>("post");
  // Two presses with a lost answer and one more after them leave a single post on the server.
  expect(posts.filter(({ value }) => value.content.text.startsWith("雨声"))).toHaveLength(1);
  expect(anna.first()).toMatchObject({ content: "雨声很大，睡得很好", ownedByMe: true, images: { length: 3 } });
  expect(anna.drafts.get()).toMatchObject({ open: { publishText: "" }, aside: [] });
});

it("sends no photo that may tell where it was made, and leaves no copy of a dream's picture behind", async () => {
  const anna = await startPhone();
  await anna.logIn();
  anna.write("窗外");
  const dream = `${server.url}/uploads/stranger-rain.png`;
  picked.pictures = [{ uri: dream }, { uri: "file:///phone/cache/b.heic" }];
  await anna.disk.write("file:///phone/cache/b.heic", new TextEncoder().encode("\0\0\0\x18ftypheic GPS"));
  await anna.pickPhotos();
  await anna.publishPost();
  // The toast counts from 1, so the second picture is the .heic file; the one upload is the
  // dream's picture before it.
  expect([told.at(-1), uploads()]).toEqual(["第 2 张图片的格式发不了，换一张再试，草稿已保留", 1]);
  // Copies named shared- must be gone even though the publishing itself failed.
  expect(anna.disk.list("file:///phone/cache/").filter((name) => name.startsWith("shared-"))).toEqual([]);
});

it("says that the first words are out when others follow, and keeps those", async () => {
  const anna = await startPhone();
  await anna.logIn();
  const user = (await anna.getApiSubjectId()) ?? "";
  server.store.set("user", user, { ...server.store.get<object>("user", user), nickname: "Velmo用户" });
  const post = anna.first();
  const comments = () => anna.findPost(post.id)?.comments.map(({ text }) => text);
  server.faults.add({ on: "POST /social/feed/.*", how: "cut", times: 1 });
  // The comment reaches the server but its answer is lost, so the phone can't say yet that it was
  // sent.
  expect(await anna.submitComment(post.id, "晚按")).toBe(false);
  // Other words follow, and the answer tells of the earlier comment instead. That one is shown,
  // and false leaves the new words to be pressed again.
  expect(await anna.submitComment(post.id, "晚安")).toBe(false);
  expect([told.at(-1), comments()]).toEqual(["上一条已经发出去了，改过的这条还没有发", ["晚按"]]);
  expect(await anna.submitComment(post.id, "晚安")).toBe(true);
  expect(comments()).toEqual(["晚按", "晚安"]);
  // The comment has been read already when it is pressed again.
  server.faults.add({ on: "POST /social/feed/.*", how: "cut", times: 1 });
  await anna.submitComment(post.id, "好梦");
  await anna.loadComments(post.id);
  // The answer brings the whole list, which replaces the one held; adding to it would show 好梦
  // twice.
  expect(await anna.submitComment(post.id, "好梦")).toBe(true);
  expect(comments()).toEqual(["晚按", "晚安", "好梦"]);

  anna.write("今晚早点谁");
  server.faults.add({ on: "POST /social/feed", how: "cut", times: 1 });
  await anna.publishPost();
  // The corrected text meets the same rule as a comment: the first wording is out and is shown,
  // while the new one stays in the open draft.
  anna.write("今晚早点睡");
  await anna.publishPost();
  expect([told.at(-1), anna.first().content]).toEqual(["改之前的那条已经发出去了，改过的留在草稿里", "今晚早点谁"]);
  expect(anna.drafts.get().open.publishText).toBe("今晚早点睡");
});

it("brings each comment there once, also of somebody without a name, and takes no older one for it", async () => {
  const anna = await startPhone();
  await anna.logIn();
  const post = anna.first();
  const arrived = () => server.store.list<{ content: string }>("comment").map(({ value }) => value.content);
  server.faults.add({ on: "POST /social/feed/.*", how: "cut", times: 1 });
  // The first press loses its answer, the second learns that 晚按 has arrived, and only the third
  // sends 晚安. Three presses make two comments.
  for (const text of ["晚按", "晚安", "晚安"]) await anna.submitComment(post.id, text);
  expect(arrived()).toEqual(["晚按", "晚安"]);

  // Her other phone could not read them, and knows nothing of the first.
  const user = (await anna.getApiSubjectId()) ?? "";
  server.store.set("user", user, { ...server.store.get<object>("user", user), nickname: "Velmo用户" });
  // The same user on a second phone, with no memory of what the first one sent.
  const other = await startPhone();
  await other.logIn();
  server.faults.add({ on: "GET /social/feed/.*", status: 503, times: 2 });
  await other.loadComments(post.id);
  server.faults.add({ on: "POST /social/feed/.*", status: 503, times: 1 });
  // The phone lacks the comments that the post counts, so submitComment has to read them before it
  // sends. Otherwise the 晚安 from the first phone could pass for the new one when an answer fails.
  // Three presses add exactly one.
  for (const _ of [1, 2, 3]) await other.submitComment(post.id, "晚安");
  expect(arrived()).toEqual(["晚按", "晚安", "晚安"]);
});

it("takes back what the server refuses, and drops what comes too late", async () => {
  const anna = await startPhone();
  await anna.logIn();
  const post = anna.first();
  server.faults.add({ on: "POST /social/feed/.*", status: 500, times: 1 });
  // Not awaited yet: the like has to show at once, before the server has answered.
  const liking = anna.toggleLike(post.id);
  expect(anna.first()).toMatchObject({ liked: true, likes: post.likes + 1 });
  await liking;
  // The refusal brings back the whole post as it was, both the mark and the number.
  expect([anna.first(), told]).toEqual([post, ["点赞失败，已恢复原状态"]]);

  // Refused is not empty.
  expect(await anna.submitComment(post.id, "晚安")).toBe(true);
  server.faults.add({ on: "GET /social/feed/.*", status: 403, times: 1 });
  await anna.loadComments(post.id);
  // A refused read returns before it changes the post, so the user's own comment and the count of
  // 1 remain.
  expect(anna.first()).toMatchObject({ comments: [{ text: "晚安" }], commentCount: 1 });

  // An answer from before a post doesn't take it away again.
  server.faults.add({ on: "GET /social/feed", delayMs: 300, times: 1 });
  const slow = anna.loadFeed();
  // The login has already asked for the feed once, so a count above 1 shows that the slow request
  // is under way before the post is written.
  await expect.poll(() => callsTo("GET /social/feed").length).toBeGreaterThan(1);
  anna.write("刚写的一条");
  await anna.publishPost();
  await slow;
  // Looks only when no refresh is running any more, so the new post has outlived each of them.
  await expect.poll(() => anna.getFeed().isRefreshing).toBe(false);
  expect(anna.first()).toMatchObject({ content: "刚写的一条" });

  // The button at the end of what he has read stays for the next press.
  anna.changeFeed({ nextCursor: "0" });
  server.faults.add({ on: "GET /social/feed", how: "cut", times: 1 });
  await anna.loadFeed("more");
  // The state stays "ready" and the cursor stays "0", the two things feedRows needs to keep
  // drawing the button.
  expect([told.at(-1), anna.getFeed().load, anna.getFeed().nextCursor]).toEqual([
    "网络不可用，连上网再加载",
    "ready",
    "0",
  ]);

  const late = anna.loadFeed("refresh");
  anna.forgetFeed();
  // The feed was forgotten while this answer was on its way, so the feed must still be as at the
  // start, where load is "loading".
  await late;
  expect(anna.getFeed()).toMatchObject({ posts: [], load: "loading", isRefreshing: false });
});

it("shows help before danger is told to strangers, and lets the next press send it", async () => {
  const anna = await startPhone();
  await anna.logIn();
  const sent = () => callsTo("POST /social/feed").length;
  // Only the server's model understands the danger in this one.
  server.faults.add({ on: "POST /ai/companion-style-route", body: { text: '{"redFlag": true}' }, times: 1 });
  // The comment is sent although its words are dangerous, since the second ear is asked without
  // waiting. That is why the card is polled for.
  expect(await anna.submitComment(anna.first().id, "灯都关了就好了")).toBe(true);
  await expect.poll(anna.currentDanger).not.toBeNull();
  anna.dismissDanger();
  // A dream may tell of violence without raising the card, and so this post goes out at the first
  // press.
  anna.changeDraft({ publishType: "dream", publishText: "被人追着砍，跑不动" });
  await anna.publishPost();
  expect([anna.currentDanger(), sent()]).toEqual([null, 1]);
  anna.write("我不想活了，药都准备好了");
  await anna.publishPost();
  // Plain words like these are held back: the card stands, and the count of sent posts is still 1.
  expect([anna.currentDanger()?.reason, sent()]).toEqual(["self_harm", 1]);
  // The same words are no longer new to the rules, so this press goes through and makes the count
  // 2.
  await anna.publishPost();
  expect(sent()).toBe(2);
});

it("posts nothing under the name of whoever takes over the phone meanwhile", async () => {
  const anna = await startPhone();
  await anna.logIn();
  picked.pictures = [{ uri: "file:///phone/cache/a.jpg" }];
  await anna.disk.write("file:///phone/cache/a.jpg", new Uint8Array([0xff, 0xd8, 0xff, 0xda, 0, 2, 1, 0xff, 0xd9]));
  anna.write("只给朋友看的话");
  await anna.pickPhotos();
  // The delay holds the upload open long enough for another user to log in during it.
  server.faults.add({ on: "POST /social/uploads/images", delayMs: 300, times: 1 });
  const publishing = anna.publishPost();
  await expect.poll(() => told.at(-1)).toBe("正在上传图片…");
  await anna.logIn(BEN);
  await publishing;
  // No request to post was made at all, under either name, and the draft is not left for the one
  // who logged in.
  expect(callsTo("POST /social/feed")).toEqual([]);
  expect(anna.drafts.get()).toMatchObject({ open: { publishText: "" }, aside: [] });
});
