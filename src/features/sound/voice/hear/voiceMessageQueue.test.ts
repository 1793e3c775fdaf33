/*
 * Drives the queue with a host whose answers the tests give by hand and with timers they move
 * themselves. `speak` adds recordings, `hear` answers the newest upload, and `pass` lets time and
 * waiting promises run. What the user would see is read from `host.shown`, what reached the
 * conversation from `host.sent`, and `released` tells which recordings were let go.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { SttResult } from "./sttMessages";
import { createVoiceMessageQueue, type VoiceMessageQueue } from "./voiceMessageQueue";
import type { VoicePending } from "./voicePending";

const MINUTE = 60_000;

/** A conversation that writes down what happens to it. */
function createHost() {
  const shown = new Map<string, VoicePending>();
  const host = {
    isTalking: false,
    place: "here",
    refuses: false,
    uploads: [] as { operationId: string; signal: AbortSignal; answer: (result: SttResult) => void }[],
    sent: [] as string[],
    shown,
    status: (id: string) => [shown.get(id)?.status, shown.get(id)?.confirmReason].filter(Boolean).join(" "),
    // The promise stays open until a test calls `answer`, and it ignores the signal, so an answer
    // can still arrive after the draft is gone.
    recognize: (_uri: string, operationId: string, signal: AbortSignal) =>
      new Promise<SttResult>((answer) => host.uploads.push({ operationId, signal, answer })),
    async submit(id: string, text: string, isLate: boolean) {
      if (host.refuses) throw new Error("busy");
      host.sent.push(`${id}: ${text}${isLate ? " (late)" : ""}`);
    },
    isUrgent: (text: string) => text.includes("救命"),
    isBusy: () => host.isTalking,
    context: () => host.place,
    update: (id: string, pending: VoicePending) => void shown.set(id, pending),
    remove: (id: string) => void shown.delete(id),
  };
  return host;
}

let host: ReturnType<typeof createHost>;
let queue: VoiceMessageQueue;
const released = vi.fn();

const speak = (...ids: string[]) =>
  ids.map((id) => queue.add({ id, uri: `${id}.m4a`, durationMs: 2000, release: () => released(id) }));
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
async function hear(result: Partial<SttResult> & { text: string | null }) {
  // The worker reaches `recognize` only after some waiting promises; without this pass the newest
  // upload might not be there yet.
  await pass();
  host.uploads.at(-1)!.answer(result);
  await pass();
}

beforeEach(() => {
  // Has to come first: the queue measures its deadlines by `Date.now()` and its pauses by timers,
  // and both must move together.
  vi.useFakeTimers();
  released.mockClear();
  host = createHost();
  queue = createVoiceMessageQueue(host);
});
afterEach(() => vi.useRealTimers());

it("sends what was spoken in its order, and holds three at most", async () => {
  // The second "b" is refused because its id is already held, "d" because three drafts are there.
  expect(speak("a", "b", "b", "c", "d")).toEqual([true, true, false, true, false]);
  for (const text of ["第一句", "第二句", "第三句"]) await hear({ text });
  expect(host.sent).toEqual(["a: 第一句", "b: 第二句", "c: 第三句"]);
  expect([host.uploads.length, queue.size(), released.mock.calls.flat()]).toEqual([3, 0, ["a", "b", "c"]]);
});

it("holds back all later ones while one waits for its user", async () => {
  speak("a", "b");
  // Only hesitation, so "a" asks its user. "b" gets its text meanwhile, but only the head of the
  // queue is handed over.
  await hear({ text: "嗯嗯" });
  await hear({ text: "第二句" });
  expect([host.status("a"), host.status("b"), host.sent]).toEqual(["confirm short_transcript", "ready", []]);
  // A blank text confirms nothing; the draft goes on waiting.
  queue.confirm("a", "  ");
  await pass();
  expect(host.sent).toEqual([]);
  queue.confirm("a", " 第一句 ");
  await pass();
  expect(host.sent).toEqual(["a: 第一句", "b: 第二句"]);
});

it("lets an urgent one pass everything", async () => {
  host.isTalking = true;
  speak("a", "b");
  await hear({ text: "嗯" });
  // "b" is sent although the conversation is busy and "a" still waits in front of it.
  await hear({ text: "救命" });
  expect([host.sent, queue.size()]).toEqual([["b: 救命"], 1]);
});

it("asks again when the conversation stays busy, has moved on or refuses", async () => {
  host.isTalking = true;
  speak("a");
  await hear({ text: "第一句" });
  await pass(14_000);
  expect(host.status("a")).toBe("ready");
  // 14,000 + 1,200 ms is just past the 15,000 ms that a ready text waits for a busy conversation.
  await pass(1200);
  expect(host.status("a")).toBe("confirm chat_busy");
  queue.confirm("a");
  expect(host.status("a")).toBe("ready");
  // `confirm` has just taken "here" as the draft's context. At the next poll, 150 ms later, the
  // conversation is free but its place differs, so the user is asked again.
  host.place = "there";
  host.isTalking = false;
  await pass(150);
  expect(host.status("a")).toBe("confirm context_changed");
  host.refuses = true;
  // This confirmation takes the new place, so now it is the refusal of `submit` that brings the
  // same reason back.
  queue.confirm("a");
  await pass();
  expect(host.status("a")).toBe("confirm context_changed");
  host.refuses = false;
  queue.confirm("a");
  await pass();
  expect(host.sent).toEqual(["a: 第一句"]);
});

// The two quota codes differ: only `quota_exceeded` is among the final errors. A failure without a
// code may be tried again.
it.each([
  ["no_speech", false],
  ["quota_exceeded", false],
  ["voice_quota_exceeded", true],
  [undefined, true],
])("lets the user try again after %s: %s", async (errorCode, retryable) => {
  speak("a");
  await hear({ text: null, error: "不行", errorCode });
  expect(host.shown.get("a")).toMatchObject({ status: "failed", error: "不行", retryable });
  queue.retry("a");
  await pass();
  expect(host.uploads).toHaveLength(retryable ? 2 : 1);
});

it("goes on by itself once the network is back, and shows nothing until then but why it waits", async () => {
  const cut = { text: null, error: "不行", errorCode: "network" };
  const update = vi.spyOn(host, "update");
  speak("a", "b", "c");
  for (const _id of "abc") await hear(cut);
  const waiting = { status: "failed", error: expect.stringContaining("网络"), retryable: true };
  expect([...host.shown.values()]).toEqual([1, 2, 3].map(() => expect.objectContaining(waiting)));
  update.mockClear();
  await pass(20_000);
  // After 15 seconds all three are queued again, but the one worker is busy with "a", hence four
  // uploads and not six. A try that starts by itself updates nothing.
  expect([host.uploads.length, update.mock.calls]).toEqual([4, []]);
  // Whoever presses sees that it is tried.
  queue.retry("a");
  expect(host.status("a")).toBe("transcribing");
  await hear({ text: "第一句" });
  // "b" fails once more, so "c" has its text but waits behind it until the next try of "b"
  // succeeds.
  await hear(cut);
  await hear({ text: "第三句" });
  await pass(20_000);
  await hear({ text: "第二句" });
  expect([host.sent, queue.size()]).toEqual([["a: 第一句", "b: 第二句 (late)", "c: 第三句 (late)"], 0]);
});

it("uploads what the live recognition could not tell, under its name", async () => {
  const live = (result: SttResult | null) => ({
    operationId: "asr_rt_1",
    result: Promise.resolve(result),
    cancel: vi.fn(),
  });
  queue.add({ id: "a", uri: "a", durationMs: 1, realtime: live({ text: "听到了" }) });
  // A live result of null leads to an upload, which keeps the operation id of the live recognition
  // instead of the draft's own id.
  queue.add({ id: "b", uri: "b", durationMs: 1, realtime: live(null) });
  await pass();
  expect(host.sent).toEqual(["a: 听到了"]);
  expect(host.uploads.map(({ operationId }) => operationId)).toEqual(["asr_rt_1"]);
});

it.each<[string, () => unknown, boolean]>([
  ["dismissed", () => queue.dismiss("a"), false],
  ["cleared with its message", () => queue.clear(true), false],
  ["cleared without it", () => queue.clear(false), true],
  ["forgotten for a quarter of an hour", () => pass(15 * MINUTE), false],
])("drops a recording that is %s, whatever its upload still says", async (_how, drop, keepsMessage) => {
  speak("a");
  await pass();
  await drop();
  expect([host.uploads[0]!.signal.aborted, host.shown.has("a"), released.mock.calls]).toEqual([
    true,
    keepsMessage,
    [["a"]],
  ]);
  // The next recording may bear the same name.
  speak("a");
  // The worker still waits for the first upload, so this answers the dropped draft. The queue
  // compares the draft itself and not its id, and so the text does not land in the new "a".
  await hear({ text: "太晚了" });
  await hear({ text: "新的一句" });
  expect(host.sent).toEqual(["a: 新的一句"]);
});

it("keeps a recording over a night in which the phone held its timers", async () => {
  speak("a");
  // Moves the clock by eight hours but no timer. When the expiry fires, it is far more than a
  // minute late, so the draft gets another full 15 minutes.
  vi.setSystemTime(Date.now() + 8 * 60 * MINUTE);
  await pass(15 * MINUTE);
  expect(host.shown.has("a")).toBe(true);
  await pass(15 * MINUTE);
  expect(host.shown.has("a")).toBe(false);
});
