import { type RunningServer, startServer } from "@server/app";
import { CODE, type Disk } from "@tests/phones";
import { openTalk, pause, through, until } from "@tests/talk";
import { afterEach, beforeEach, expect, it, type MockInstance, vi } from "vitest";

const ANNA = "13800138000";
const BEN = "13900139000";
const HEAR = "/ai/stt/transcribe";
const CHAT = "/ai/chat";
const CACHE = "file:///phone/cache/";

let server: RunningServer;
let fetched: MockInstance<typeof fetch>;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  fetched = vi.spyOn(globalThis, "fetch");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(async () => {
  vi.useRealTimers();
  fetched.mockRestore();
  await server.close();
});

/** A conversation into which the user speaks. */
async function open(disk?: Disk, number?: string, consent: { onboardingAt?: string } = {}) {
  const talk = await openTalk(server, disk, number);
  const { createVoiceDrafts } = await import("./voiceDrafts");
  talk.hardware.disk.mount();
  await through(talk.updatePrivacyConsent({ ...consent, cloudVoiceStt: true }));
  const drafts = createVoiceDrafts(talk.session);
  const close = drafts.open();
  let spoken = 0;
  return {
    ...talk,
    ...drafts,
    ...drafts.voiceMessageActions,
    close,
    async speak(...heard: string[]) {
      for (const text of heard) {
        server.heardTexts.push(text);
        spoken += 1;
        const uri = `${CACHE}${spoken}.webm`;
        await talk.hardware.disk.write(uri, new Uint8Array(4000));
        drafts.handleVoiceClip({ uri, durationMs: 2600 });
      }
    },
    recordings: () => talk.hardware.disk.list(CACHE),
    ids: () => talk.currentChatMessages().map(({ id }) => id ?? ""),
    /** What stands in the conversation: texts, and what the drafts wait for. */
    seenTexts: () =>
      talk.currentChatMessages().map(({ text, voicePending }) => {
        if (!voicePending) return text;
        const { status, confirmReason, error, transcript = "" } = voicePending;
        return `[${[status, confirmReason, error].filter(Boolean).join(" ")}] ${transcript}`.trim();
      }),
  };
}
type Talk = Awaited<ReturnType<typeof open>>;

const untilSeen = (talk: Talk, text: string) => until(() => talk.seenTexts().includes(text));
/** Requests that left the phone, answered or not. */
const callsOf = (path: string) => fetched.mock.calls.filter(([address]) => String(address).endsWith(path)).length;

it("sends what was spoken in its order, each after the reply to the one before", async () => {
  const talk = await open();
  server.aiTexts.push("第一答", "第二答");
  await talk.speak("今天有点累", "工作好多呀");
  expect(talk.seenTexts()).toEqual(["[transcribing]", "[queued]"]);
  const drafts = talk.currentChatMessages();
  await untilSeen(talk, "第二答");
  await pause();
  const said = talk.currentChatMessages().filter(({ role }) => role === "user");
  expect(said.map(({ id, voicePending }) => [id, voicePending])).toEqual(drafts.map(({ id }) => [id, undefined]));
  expect(talk.texts()).toEqual(["今天有点累", "第一答", "工作好多呀", "第二答"]);
  expect([talk.recordings(), talk.isFull(), talk.seen.toasts]).toEqual([[], false, []]);
  const later = await open(talk.disk);
  expect(later.texts()).toEqual(talk.texts());
});

it("asks about a doubtful one, which holds back the next", async () => {
  const talk = await open();
  server.aiTexts.push("第一答", "第二答");
  await talk.speak("嗯", "工作好多呀");
  await untilSeen(talk, "[ready] 工作好多呀");
  expect(talk.seenTexts()).toEqual(["[confirm short_transcript] 嗯", "[ready] 工作好多呀"]);
  talk.confirm(talk.ids()[0]!, "嗯，睡不着");
  await untilSeen(talk, "第二答");
  expect(talk.texts()).toEqual(["嗯，睡不着", "第一答", "工作好多呀", "第二答"]);
});

it("can be tried again without being spoken again, or thrown away", async () => {
  const talk = await open();
  server.faults.add({ on: `POST ${HEAR}`, status: 503, body: { error: "voice_busy" } });
  await talk.speak("今天有点累");
  const failed = "[failed 语音服务正忙，请稍后再试]";
  await untilSeen(talk, failed);
  const [id = ""] = talk.ids();
  talk.retry(id);
  await until(() => callsOf(HEAR) === 2);
  await untilSeen(talk, failed);
  server.faults.clear();
  talk.retry(id);
  await until(() => talk.texts().length === 2);
  expect(talk.texts()[0]).toBe("今天有点累");

  server.faults.add({ on: `POST ${HEAR}`, how: "hang" });
  await talk.speak("不要了");
  talk.dismiss(talk.ids()[2]!);
  await pause();
  expect([talk.texts().length, talk.recordings()]).toEqual([2, []]);
});

it("keeps the words when the message was stopped before it stood in the conversation", async () => {
  const talk = await open();
  const beginTurn = talk.session.beginTurn.bind(talk.session);
  vi.spyOn(talk.session, "beginTurn").mockImplementationOnce(() => {
    const turn = beginTurn();
    talk.session.cancelTurn();
    return turn;
  });
  await talk.speak("今天有点累");
  await untilSeen(talk, "[confirm context_changed] 今天有点累");
  talk.confirm(talk.ids()[0]!);
  await until(() => talk.texts().length === 2);
  expect(talk.texts()[0]).toBe("今天有点累");
});

it("takes no fourth one, and keeps nothing of it", async () => {
  const talk = await open();
  server.faults.add({ on: `POST ${HEAR}`, how: "hang" });
  await talk.speak("一句", "两句", "三句");
  expect([talk.isFull(), talk.recordings().length]).toEqual([true, 3]);
  const cancel = vi.fn();
  await talk.hardware.disk.write(`${CACHE}more.webm`, new Uint8Array(4000));
  talk.handleVoiceClip({
    uri: `${CACHE}more.webm`,
    durationMs: 900,
    realtime: { operationId: "live", result: Promise.resolve(null), cancel },
  });
  await pause();
  expect([cancel.mock.calls.length, talk.recordings().length, talk.ids().length]).toEqual([1, 3, 3]);
  expect(talk.seen.toasts).toEqual(["先处理待发送的语音，再继续说话"]);
});

it("lets danger pass a reply that is under way", async () => {
  const talk = await open();
  server.faults.add({ on: `POST ${CHAT}`, how: "hang" });
  const cancelled = talk.send("今天有点累");
  await until(() => callsOf(CHAT) > 0);
  await talk.speak("我不想活了");
  await until(() => talk.currentDanger() !== null, 1);
  await cancelled;
  expect(talk.currentDanger()).toMatchObject({ kind: "psych" });
  expect(talk.currentChatMessages().at(-1)).toMatchObject({ text: "我不想活了", memoryControl: true });
  await pause();
  expect(talk.isFull()).toBe(false);
});

it("puts the words into the composer while Velmo sleeps", async () => {
  const talk = await open(undefined, undefined, { onboardingAt: "2020-01-01T00:00:00.000Z" });
  const evening = talk.screen.circadian();
  talk.screen.circadian = () => ({ ...evening, phase: "off_duty", canChat: false });
  talk.seen.draft = "写到一半";
  talk.handleVoiceTranscript("  ");
  talk.handleVoiceTranscript("今天有点累");
  await until(() => talk.seen.draft !== "写到一半");
  expect([talk.seen.draft, talk.texts()]).toEqual(["写到一半\n今天有点累", []]);
});

it.each<[string, (talk: Talk) => unknown]>([
  ["the consent is taken back", (talk) => talk.updatePrivacyConsent({ cloudVoiceStt: false })],
  ["another account comes in", (talk) => talk.logIn(BEN)],
  ["the screen closes", (talk) => talk.close()],
  ["all recordings go", async () => (await import("@/features/sound/voice/voiceFiles")).invalidateVoiceRecordings()],
])("keeps nothing unsent when %s", async (_when, happen) => {
  const talk = await open(undefined, ANNA);
  server.faults.add({ on: `POST ${HEAR}`, delayMs: 3000 });
  await talk.speak("今天有点累", "工作好多呀");
  await until(() => callsOf(HEAR) > 0);
  await through(Promise.resolve(happen(talk)));
  await through(new Promise((resolve) => setTimeout(resolve, 10_000)));
  expect([talk.texts(), talk.recordings(), talk.isFull()]).toEqual([[], [], false]);
  expect([talk.seen.draft, callsOf(CHAT)]).toEqual(["", 0]);
});

it("leaves no half message when the phone dies before the words are known", async () => {
  const talk = await open();
  await talk.say("在吗");
  server.faults.add({ on: `POST ${HEAR}`, how: "hang" });
  await talk.speak("今天有点累");
  await pause();
  const before = talk.texts().slice(0, 2);
  const later = await open(new Map([...talk.disk].map(([name, texts]) => [name, new Map(texts)])));
  expect(later.texts()).toEqual(before);
});
