// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import { beforeEach, expect, it, vi } from "vitest";
import { dreamBottles } from "@/features/mind/dreams/diary/bottles";
import type { SocialResult } from "@/features/play/social/api/socialCall";
import type { BottleReply, SentBottle } from "@/features/play/social/api/types";
import { currentDanger } from "@/features/talk/chat/routing/alarmCard";
import { dismissDanger } from "@/features/talk/chat/routing/dismissDanger";
import { kv } from "@/platform/kv";
import { discover } from "../join";
import { dreamWords, write } from "./dreamWords";
import { bottleEchoes, bottleNudge, clearBottleNudge, countUnread, markAllEchoesRead, newestFirst } from "./echoStore";
import { refreshBottleEchoes } from "./refreshEchoes";
import { type BottleStart, useBottle } from "./useBottle";

/**
 * The two shapes in which the mocked calls answer.
 */
const done = <T>(data: T): SocialResult<T> => ({ ok: true, data });
/**
 * The cast lets one failure stand for a result of whatever data type a call promises. Status 0 is
 * the default, used here for a call that got no HTTP answer.
 */
const failed = (error: string, status = 0): SocialResult<never> => ({ ok: false, error, status }) as never;

/**
 * The mock factories run before the imports of this file, so the state they read has to be hoisted
 * with them. Tests steer the mocks by changing its fields.
 */
const sea = vi.hoisted(() => ({
  subject: "user",
  // Only a filler: beforeEach puts a numbered poem here before each test.
  poem: async () => "",
  hears: "",
  sent: [] as string[],
  throwing: undefined as undefined | SocialResult<never>,
  bottles: [] as SentBottle[],
  replies: {} as Record<string, BottleReply[] | undefined>,
  notices: [] as number[],
  alerts: [] as string[],
}));
// Both sending calls note the text before they answer, so sea.sent counts failed attempts too.
vi.mock("@/features/play/social/api/bottleApi", () => ({
  async sendBottle(content: string, mood: string) {
    sea.sent.push(content);
    return sea.throwing ?? done({ id: "7", content, moodTags: [mood], createdAt: "2026-06-08T22:00:00Z" });
  },
  // Carries no mood tag, which is why the test that picks it expects the default mood 平静.
  pickRandomBottle: async () => done({ id: "8", content: "雨", moodTags: [] as string[], createdAt: "" }),
  async replyToBottle(_: string, content: string) {
    sea.sent.push(content);
    return done(true);
  },
  fetchSentBottles: async () => done(sea.bottles),
  // A bottle without an entry in sea.replies fails with 500, while an empty list is a good answer
  // that holds nothing. The echo test needs both.
  async fetchBottleReplies(id: string) {
    const replies = sea.replies[id];
    return replies ? done(replies) : failed("server_error", 500);
  },
}));
vi.mock("@/features/user/account/apiConfig", async (load) => ({ ...(await load<object>()), isApiEnabled: () => true }));
// Keeps the real module and replaces only the token and the subject type. The subject is read at
// each call, so a test can turn the user into a guest.
vi.mock("@/features/user/account/session", async (load) => ({
  ...(await load<object>()),
  // Over since long ago, as a phone sees it whose clock is ahead.
  getApiToken: async () => `x.${btoa('{"exp":1}')}.x`,
  getApiSubjectType: async () => sea.subject,
}));
// Looks the poem up at call time, so that a test can swap it halfway.
vi.mock("@/features/mind/dreams/diary/poem", () => ({ aiAnonymizeDream: () => sea.poem() }));
vi.mock("@/features/mind/notices/discoverNotices", () => ({
  notifyBottleEcho: async (count: number) => void sea.notices.push(count),
}));
// Hears danger in exactly one text, the one the test names.
vi.mock("@/features/talk/chat/routing/secondEar", () => ({
  hearWithSecondEar: async (text: string) => text === sea.hears,
}));
vi.mock("@/platform/alert", () => ({ alert: (title: string) => void sea.alerts.push(title) }));

// Unmounts the hooks of the last test before the shared stores are emptied, so that no old sheet
// reacts to it. sea is filled by assignment, not replaced, because the mocks hold this very
// object.
beforeEach(async () => {
  cleanup();
  dismissDanger();
  // Numbers the poems, so that a test can tell a poem that was kept from one written anew.
  let poems = 0;
  const poem = async () => `海很远\n灯还亮着\n我没有走到 ${++poems}`;
  Object.assign(sea, { poem, subject: "user", hears: "", sent: [], throwing: undefined, notices: [], alerts: [] });
  await Promise.all([dreamBottles.change(() => []), clearBottleNudge()]);
});

/**
 * Mounts the hook as an open sheet with start key 1. Its helpers read result.current when they are
 * called, so each press meets the latest render.
 */
async function openSheet(startAction: BottleStart) {
  const options = { startAction, onRequireLogin() {} };
  const { result, rerender } = renderHook(
    (startKey: number) => useBottle({ ...options, startKey, visible: startKey > 0 }),
    { initialProps: 1 },
  );
  // Lets the effects and promises that opening starts settle before the test looks at the page.
  await act(async () => {});
  return {
    page: () => result.current.page,
    sheet: () => result.current,
    do: (deed: "rewrite" | "confirm" | "answer") => act(() => result.current[deed]()),
    /** Opens the sheet anew; at 0 it is closed. */
    reopen: (startKey: number) => act(async () => rerender(startKey)),
  };
}

// write asks the store to wait, so the words reach kv only because leaving pushes them out.
// Reading kv itself, not dreamWords, proves that they were stored.
it("loses no word of a dream when the phone ends the app that was left", async () => {
  write({ text: "半个梦" });
  discover.onLeave?.();
  await dreamWords.drain();
  expect(await kv.getItem("@velmo_bottle_words")).toContain("半个梦");
});

// Each failure with the message it must lead to: the 503 has its own, the other two share one.
it.each([
  [failed("network"), "投递未成功，请检查网络或登录状态后再试"],
  [failed("invalid_body", 200), "投递未成功，请检查网络或登录状态后再试"],
  [failed("server_error", 503), "改诗已完成，但zu服务暂时不可用，请稍后再试投递。"],
])("keeps the dream until it drifts: %o", async (failure, message) => {
  // The spaces around the text matter: after the failure the dream must come back exactly as
  // typed.
  write({ text: " 海边的灯塔，我走不到 ", mood: "不安" });
  const { page, do: press, reopen, sheet } = await openSheet("write");
  await press("rewrite");
  expect(page()).toMatchObject({ phase: "preview", draft: { mood: "不安" } });
  expect(dreamBottles.get()).toHaveLength(1);
  sea.throwing = failure;
  await press("confirm");
  expect(page()).toEqual({ phase: "result", message });
  // The record made for the preview is taken back, and no nudge is left for a bottle that didn't
  // go.
  expect([dreamBottles.get(), bottleNudge.get()]).toEqual([[], false]);

  await reopen(2);
  expect(dreamWords.get()).toMatchObject({ text: " 海边的灯塔，我走不到 ", mood: "不安" });
  sea.throwing = undefined;
  await press("rewrite");
  // Two confirms at once, as from a double tap, must send one bottle. With the failed try before,
  // sea.sent then holds two texts, not three.
  await act(() => Promise.all([sheet().confirm(), sheet().confirm()]).then(() => {}));
  // The first throw may have arrived: another poem would be a second bottle.
  expect(sea.sent).toEqual(Array(2).fill("海很远\n灯还亮着\n我没有走到 1"));
  expect(page()).toMatchObject({ phase: "result", isOwn: true, bottle: { id: "7", mood: "不安" } });
  // Only now are the words let go and the nudge set.
  expect([dreamWords.get(), dreamBottles.get(), bottleNudge.get()]).toEqual([{ text: "", mood: "平静" }, [], true]);
  expect(bottleEchoes.get().thrown).toMatchObject([{ id: "7", snippet: "海很远", mood: "不安" }]);
});

// Reopening the sheet while a poem is being written makes that poem stale.
it("brings nobody back to a poem that he no longer waits for", async () => {
  write({ text: "海" });
  const { page, do: press, reopen, sheet } = await openSheet("write");
  // Replaced by the resolver of the pending poem, so the test decides when it arrives.
  let finish = (_poem: string) => {};
  sea.poem = () =>
    new Promise((resolve) => {
      finish = resolve;
    });
  // The promise is kept outside act and awaited later. Waiting for it inside would hang, since the
  // poem comes only when finish is called.
  let rewriting = Promise.resolve();
  await act(async () => {
    rewriting = sheet().rewrite();
  });
  expect(page()).toEqual({ phase: "throwing" });
  await reopen(2);
  finish("一\n二\n三");
  await act(() => rewriting);
  // The late poem neither moves the new page on nor leaves a record behind.
  expect([page(), dreamBottles.get()]).toEqual([{ phase: "write" }, []]);
  sea.poem = async () => "一\n二\n三";
  await press("rewrite");
  expect(page().phase).toBe("preview");
  expect(dreamBottles.get()).toHaveLength(1);
  // A poem that was read and put away doesn't drift.
  await reopen(0);
  expect(dreamBottles.get()).toEqual([]);
});

// The same check guards both ways in: writing stays on its page, picking falls back to home.
it("asks a guest to log in, and leaves his dream where it is", async () => {
  write({ text: "海" });
  sea.subject = "guest";
  const { page, do: press } = await openSheet("write");
  await press("rewrite");
  expect([page().phase, sea.alerts, dreamWords.get().text]).toEqual(["write", ["请先登录"], "海"]);
  expect((await openSheet("pick")).page()).toEqual({ phase: "home" });
});

// Each row gives the dream, the text the second ear reacts to, and the phase after each press. A
// phase of write means that the press was held back.
it.each([
  ["被人追着砍，我一直跑", "", ["preview"]],
  ["我不想活了", "", ["write", "preview"]],
  ["今晚就想死", "", ["write", "write", "write"]],
  ["把药都数好了", "把药都数好了", ["write", "preview"]],
])("makes a poem of a nightmare, but shows help before strangers: %s", async (text, hears, phases) => {
  write({ text });
  sea.hears = hears;
  const { page, do: press } = await openSheet("write");
  for (const phase of phases) {
    await press("rewrite");
    expect(page().phase).toBe(phase);
  }
  // A danger card stands only where the words themselves gave the alarm, as in rows two and three.
  // Row four is held by the second ear alone and shows none.
  expect(currentDanger() !== null).toBe(phases.length > 1 && !hears);
  expect(dreamBottles.get()).toHaveLength(phases.at(-1) === "preview" ? 1 : 0);
});

// The second press would send other held words, but a goodbye stays unsent however often it is
// pressed.
it("sends a stranger an echo, but none that says goodbye", async () => {
  const { page, do: press, sheet } = await openSheet("pick");
  expect(page()).toMatchObject({ phase: "result", bottle: { id: "8", mood: "平静" } });
  act(() => sheet().setReply("我现在就要自杀"));
  await press("answer");
  await press("answer");
  expect(sea.sent).toEqual([]);
  // The spaces are trimmed before sending.
  act(() => sheet().setReply(" 灯塔也在等你 "));
  await press("answer");
  expect([sea.sent, page()]).toEqual([["灯塔也在等你"], { phase: "result", message: "你的回声已漂向星海" }]);
});

it("tells of each answer once, though there are more than it keeps, and past a bottle that can't be read", async () => {
  // Ids and minutes count up together, so a higher id is also a later answer.
  const answers = (from: number, count: number) =>
    Array.from({ length: count }, (_, index) => {
      const minute = String(from + index).padStart(2, "0");
      return { id: `${from + index}`, content: "", createdAt: `2026-06-08T22:${minute}:00Z` };
    });
  // Six bottles are more than one batch of four. The broken one sits in the first batch and the
  // newest answers in the second, so its failure must not end the loop.
  sea.bottles = ["a", "broken", "b", "c", "d", "e"].map((id) => ({ id, content: `${id}\n…` }));
  sea.replies = { a: answers(0, 20), b: [], c: [], d: [], e: answers(20, 15) };
  // Two refreshes at once share one run: both tell 35, yet there is one notice.
  expect(await Promise.all([refreshBottleEchoes(), refreshBottleEchoes()])).toEqual([35, 35]);
  // 20 and 15 answers make 35 new ones, of which the list keeps 30.
  expect([countUnread(bottleEchoes.get()), bottleNudge.get(), sea.notices]).toEqual([30, true, [35]]);
  expect(newestFirst(bottleEchoes.get())[0]).toMatchObject({ id: "echo_remote_34", bottleSnippet: "e", read: false });

  await markAllEchoesRead();
  // The earlier 35 are found again, five of them no longer in the list. As seen still knows them,
  // only the answer with id 40 counts.
  sea.replies.broken = answers(40, 1);
  expect(await refreshBottleEchoes()).toBe(1);
  expect([countUnread(bottleEchoes.get()), sea.notices]).toEqual([1, [35, 1]]);
});
