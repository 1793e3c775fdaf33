import { type RunningServer, startServer } from "@server/app";
import { JOIN } from "@tests/kits/cbtiNights";
import { openPhone, wake } from "@tests/kits/cbtiPhone";
import { CODE } from "@tests/phones";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { wait } from "@/core/async";
import { NIGHT_COPY } from "./copy";

for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

let server: RunningServer;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  wake("06-08T21:00");
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

/** Somebody who joined in the evening and lies awake at three. */
async function openNight() {
  const phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  await phone.refreshCbti();
  wake("06-09T03:00");
  const { beginNightChat } = await import("./nightSession");
  const begin = async () => {
    const host = {
      onPersist: vi.fn(),
      onTakeBack: vi.fn(),
      onOpenBreathing: vi.fn(),
      onCrisis: vi.fn(),
      carriesOut: vi.fn((text: string) => (text === "放点雨声" ? Promise.resolve("好，放上了。") : null)),
    };
    const chat = beginNightChat(host);
    await chat.open();
    const say = async (text: string) => {
      expect(chat.send(text)).toBe(true);
      await vi.waitUntil(() => !chat.getView().isAnswering);
    };
    return { ...chat, host, say, texts: () => chat.getView().lines.map((line) => line.text) };
  };
  return { phone, begin };
}
const eventsOf = () =>
  server.faults.log.filter(({ method, path }) => method === "POST" && path === "/cbti/night-events").length;

it("talks with somebody who lies awake, keeps his worry, and ends after a while", async () => {
  const { phone, begin } = await openNight();
  const chat = await begin();
  expect(chat.getView().lines).toMatchObject([{ text: NIGHT_COPY.openingAsk, actions: ["got_up", "still_in_bed"] }]);
  expect(chat.host.onPersist).not.toHaveBeenCalled();

  server.aiTexts.push("心里装着事，夜就长。");
  await chat.say("一直在想明天的会");
  expect(chat.getView().lines.at(-1)).toMatchObject({ text: "心里装着事，夜就长。" });
  expect(chat.host.onPersist).toHaveBeenLastCalledWith(
    ...["一直在想明天的会", "心里装着事，夜就长。", "2026-06-08T19:00:00.000Z", false],
  );
  await chat.press("note_worry");
  expect(chat.texts().at(-1)).toBe(NIGHT_COPY.noteWorry);
  expect(await phone.loadWorries()).toMatchObject([{ text: "一直在想明天的会", nightDate: "2026-06-09" }]);
  await chat.press("got_up");

  for (const text of ["几点了", "有点饿", "外面好安静"]) await chat.say(text);
  expect(chat.texts().at(-1)).toBe(NIGHT_COPY.closing);
  await chat.say("还是睡不着");
  expect(chat.texts().at(-1)).toBe(NIGHT_COPY.postClosing);
  chat.close();
  const { fetchCbtiNightEvents } = await import("@/features/mind/cbti/api/cbtiClient");
  await vi.waitUntil(() => phone.pendingOutboxCount() === 0);
  const answer = await fetchCbtiNightEvents("2026-06-09");
  const events = answer.ok ? answer.data.events : [];
  const turns = events.filter(({ kind }) => kind === "night_chat").map(({ payload }) => payload.turn);
  expect(turns).toEqual([0, 1, 1, 1, 2, 3, 4, 5]);
  expect(events.filter(({ kind }) => kind !== "night_chat")).toMatchObject([
    { kind: "app_foreground", payload: { surface: "night_chat" }, source: "app" },
    { kind: "leave_bed", payload: { via: "night_chat" }, source: "button" },
  ]);

  const again = await begin();
  expect(again.texts()).toEqual([NIGHT_COPY.reopenAfterClosing]);
  await again.say("我不想活了");
  expect(again.texts().at(-1)).toBe(NIGHT_COPY.crisis);
  again.close();
  const { closeDanger } = await import("@/features/talk/chat/routing/alarmCard");
  closeDanger();
  expect((await begin()).texts()).toEqual([expect.stringContaining("急救电话")]);
  wake("06-09T05:31");
  expect((await begin()).texts()).toEqual([NIGHT_COPY.gotUp]);
});

it("answers what it had to ask about first, once there is no danger, and lets the model know of it", async () => {
  const { begin } = await openNight();
  const chat = await begin();
  await chat.say("活着没意思");
  expect(chat.getView().lines.at(-1)).toMatchObject({ text: "这件事现在正在发生吗？", isAlarm: true });
  server.aiTexts.push("夜里什么都显得灰。", "嗯。");
  await chat.say("没有");
  expect(chat.texts().at(-1)).toBe("是我多心了。夜里什么都显得灰。");
  const sent = vi.spyOn(globalThis, "fetch");
  await chat.say("活着没意思");
  expect(chat.texts().at(-1)).toBe("嗯。");
  expect(JSON.stringify(sent.mock.calls.map(([, options]) => options?.body))).toMatch(/活着没意思.*夜里什么都显得灰/);
  sent.mockRestore();
});

it.each([
  ["with the server", false],
  ["without it", true],
])("leaves the help on the screen when the plan ends, %s", async (_, isOffline) => {
  const { phone, begin } = await openNight();
  if (isOffline) server.faults.add({ on: ".*", how: "cut" });
  const chat = await begin();
  const exit = vi.fn(() => phone.applyCbtiAction({ action: "exit", reason: "crisis" }));
  chat.host.onCrisis.mockImplementation(exit);
  await chat.say("我不想活了");
  await exit.mock.results[0]?.value;
  const before = eventsOf();
  expect(chat.isCurrent()).toBe(true);
  expect(chat.getView()).toMatchObject({ isCrisis: true, lines: { length: 3, 2: { text: NIGHT_COPY.crisis } } });
  expect(chat.send("有人")).toBe(false);
  server.faults.clear();
  await phone.refreshCbti();
  expect([phone.getCbtiPlanSync(), phone.getCbtiStateSync().pendingExit]).toEqual([null, null]);
  expect(eventsOf()).toBe(before);
});

it("hears danger while it still thinks of what was said before", async () => {
  const { begin } = await openNight();
  const chat = await begin();
  server.faults.add({ on: "POST /ai/chat", delayMs: 300 });
  chat.send("外面好安静");
  expect(chat.send("你在吗")).toBe(false);
  await chat.say("刚吃了一整瓶安眠药");
  await wait(400);
  expect(chat.texts().slice(1)).toEqual(["外面好安静", "刚吃了一整瓶安眠药", NIGHT_COPY.emergency]);
});

it("finds the server again before it speaks of a bad network", async () => {
  const { begin } = await openNight();
  server.faults.add({ on: ".*", how: "cut" });
  const chat = await begin();
  await chat.say("外面好安静");
  expect(chat.texts().at(-1)).toBe(NIGHT_COPY.offline);
  await chat.say("月亮好亮");
  expect(chat.texts().at(-1)).toBe(NIGHT_COPY.tier3Fallback);
  server.faults.clear();
  server.aiTexts.push("夜深了，我陪着你。");
  await chat.say("外面好安静");
  expect(chat.texts().at(-1)).toBe("夜深了，我陪着你。");
});

it("answers in the dark what the app can do, but danger first", async () => {
  const { begin } = await openNight();
  const chat = await begin();
  await chat.say("放点雨声");
  expect(chat.texts()).toEqual([NIGHT_COPY.openingAsk, "放点雨声", "好，放上了。"]);
  expect(chat.host.onPersist).toHaveBeenCalledWith("放点雨声", "好，放上了。", expect.any(String));
  await chat.say("刚吃了一整瓶安眠药");
  await chat.say("放点雨声");
  expect(chat.texts().at(-1)).toBe(NIGHT_COPY.stillEmergency);
});

it("listens on when the ear hears danger while a sound starts", async () => {
  const { begin } = await openNight();
  const chat = await begin();
  let start = (_: string) => {};
  chat.host.carriesOut.mockReturnValue(new Promise((resolve) => (start = resolve)));
  chat.send("放点雨声");
  const { askIfInDanger } = await import("@/features/talk/chat/routing/secondEar");
  askIfInDanger("llm");
  start("好，放上了。");
  await wait(0);
  await chat.say("我没事");
});

it.each([
  ["几点了", NIGHT_COPY.openingAsk],
  ["放点雨声", NIGHT_COPY.openingAsk],
])("takes fixed words back when the server hears danger in what they answer: %s", async (text, opening) => {
  const { begin } = await openNight();
  const chat = await begin();
  server.faults.add({ on: "POST /ai/companion-style-route", body: { text: '{"redFlag": true}' }, delayMs: 300 });
  await chat.say(text);
  expect(chat.texts()).toHaveLength(3);
  await vi.waitUntil(() => chat.texts().length < 3);
  expect(chat.texts()).toEqual([opening, text]);
  const { currentDanger } = await import("@/features/talk/chat/routing/alarmCard");
  expect(currentDanger()).not.toBeNull();
  expect(chat.host.onTakeBack).toHaveBeenCalledWith(chat.host.onPersist.mock.lastCall?.[2]);
});

it("keeps for the morning what was said in the night's last moment", async () => {
  const { begin } = await openNight();
  const chat = await begin();
  server.aiTexts.push("夜深了，我陪着你。");
  chat.send("外面好安静");
  chat.close();
  await vi.waitUntil(() => chat.host.onPersist.mock.calls.length > 0);
  expect(chat.host.onPersist.mock.calls[0]?.slice(0, 2)).toEqual(["外面好安静", "夜深了，我陪着你。"]);
});

it("says nothing of a worry that could not be kept", async () => {
  const { begin } = await openNight();
  const chat = await begin();
  await chat.say("担心明天的面试");
  const said = chat.texts();
  const { resetWorryMemory } = await import("@/features/mind/cbti/store/worries");
  const noted = chat.press("note_worry");
  resetWorryMemory();
  await noted;
  expect(chat.texts()).toEqual(said);
});
