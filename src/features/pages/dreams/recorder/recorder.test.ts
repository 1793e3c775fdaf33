/*
 * Drives the recorder from the first typed words through the diary to the chat, with a painter
 * that answers when a test calls finish or fail. That leaves room to type, save, delete or end the
 * app while pictures are pending. A launch loads fresh modules over a disk that outlives them, so
 * what survives a restart must have been written there. Most tests start a run without awaiting
 * it, settle, change something, let the painter answer and compare the page, the diary and the
 * announced dreams.
 */
import type { Disk } from "@tests/phones";
import { beforeEach, expect, it, vi } from "vitest";

interface Illustration {
  panels: { caption: string; imageUri: string; prompt: string }[];
}
/** The painter answers when the test says so. */
const painter = vi.hoisted(() => ({
  finish: (_paintings: Illustration) => {},
  fail: () => {},
  /** Tells of the picture that is begun. */
  tell: (_position: number, _count: number, _caption: string) => {},
  orders: [] as string[],
}));
vi.mock("@/features/mind/ai/dreamIllustration", () => ({
  generateDreamIllustration(dream: string, _mood: string, _tags: string[], _now: number, tell: typeof painter.tell) {
    painter.orders.push(dream);
    painter.tell = tell;
    // An order overwrites finish and fail, so they reach the latest run alone. A test therefore
    // ends one run before it begins another.
    return new Promise<Illustration>((resolve, reject) => Object.assign(painter, { finish: resolve, fail: reject }));
  },
}));
vi.mock("@/features/talk/chat/routing/secondEar", () => ({
  hearWithSecondEar: async (dream: string) => dream.includes("遗书"),
}));
vi.spyOn(console, "warn").mockImplementation(() => {});

/**
 * Date alone is faked: with a faked setTimeout, settle would never resolve. A second call moves
 * the day on within a test.
 */
const clock = (time: string) => void vi.useFakeTimers({ now: new Date(`2026-${time}+08:00`), toFake: ["Date"] });
const paintings = (name: string): Illustration => ({
  panels: ["一", "二", "三"].map((caption) => ({ caption, imageUri: `https://a.test/${name}${caption}`, prompt: "" })),
});
/**
 * 20 ms let promises and storage run on but stay below the 400 ms typing pause in recording.ts, so
 * tests call keepRecording themselves.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 20));

/**
 * Without the reset, the imports would hand back the modules of the last launch with their memory.
 * The disk is in place before they load. A killed app passes on a copy, so its late writes don't
 * reach its successor.
 */
async function start(disk: Disk = new Map()) {
  vi.resetModules();
  (globalThis as { phoneDisk?: Disk }).phoneDisk = disk;
  const [recording, painting, ending, diary, clear, alarm, chat, { phone }] = await Promise.all([
    import("./recording"),
    import("./painting"),
    import("./ending"),
    import("@/features/mind/dreams/diary/diaryStore"),
    import("@/features/mind/dreams/diary/clearDiary"),
    import("@/features/talk/chat/routing/alarmCard"),
    import("@/features/talk/chat/model/chatStore"),
    import("@simulator/phone"),
  ]);
  const heard: string[] = [];
  // Subscribes before the page opens, so a dream announced during opening is heard too.
  diary.subscribeRecordedDreams(({ text }) => void heard.push(text));
  await recording.openRecording();
  return {
    ...recording,
    ...painting,
    ...ending,
    ...clear,
    ...alarm,
    ...chat,
    phone,
    heard,
    text: () => recording.recording.get().text,
    // Cuts an entry down to its text and its number of pictures.
    diary: async () => (await diary.dreamDiary.load()).map((entry) => [entry.text, diary.picturesOf(entry).length]),
    /** Ends the app where it stands; what it wrote is on the disk. */
    kill: () => start(structuredClone(disk)),
  };
}
let app: Awaited<ReturnType<typeof start>>;
beforeEach(async () => {
  // The date is set before the start, because opening the page compares days.
  clock("03-07T07:40:00");
  painter.orders.length = 0;
  app = await start();
});

it("keeps every word: of a page that is left, of an app that is killed, of a picture that never comes", async () => {
  app.write({ text: "外婆在包饺子" });
  app.keepRecording();
  await settle();
  app = await app.kill();
  expect(app.text()).toBe("外婆在包饺子");

  // Not awaited: the run hangs until the painter answers, and this app is killed before that.
  void app.paintDream();
  await settle();
  // The text is filed before any picture exists, hence the count of 0.
  expect(await app.diary()).toEqual([["外婆在包饺子", 0]]);
  app.write({ text: "外婆在包饺子，窗外下雪" });
  app.keepRecording();
  await settle();
  app = await app.kill();
  expect(app.text()).toBe("外婆在包饺子，窗外下雪");
  expect(app.heard).toEqual([]);

  void app.paintDream();
  await settle();
  // Typed while the painter works: the entry takes its words from the page when the pictures
  // arrive, so the cat is in it.
  app.write({ text: "外婆在包饺子，窗外下雪。还有一只猫" });
  painter.finish(paintings("a"));
  await settle();
  expect(await app.diary()).toEqual([["外婆在包饺子，窗外下雪。还有一只猫", 3]]);
  // The entry was in the diary before this launch, and filling it in isn't announced as a new
  // dream.
  expect(app.heard).toEqual([]);
});

it("gives a second set of pictures an entry of its own, and a failed run none", async () => {
  app.write({ text: "海" });
  void app.paintDream();
  await settle();
  painter.fail();
  await settle();
  expect(app.currentPainting().status).toBe("生成失败，请稍后再试");
  // Run "a" fills the entry that the failed run left without pictures; run "b" finds pictures
  // there and gets a new id. Three runs thus make two entries and two announcements.
  for (const name of ["a", "b"]) {
    void app.paintDream();
    await settle();
    painter.finish(paintings(name));
    await settle();
  }
  expect(await app.diary()).toEqual([
    ["海", 3],
    ["海", 3],
  ]);
  expect(app.heard).toEqual(["海", "海"]);
});

it("brings pictures to the dream that they were painted for, though the page shows the next one", async () => {
  app.write({ text: "海" });
  void app.paintDream();
  await settle();
  expect(await app.saveDream()).toBe(true);
  // Saving emptied the page, so this dream gets an id of its own and the pictures find the first
  // one by its id.
  app.write({ text: "山" });
  painter.finish(paintings("a"));
  await settle();
  expect([app.text(), await app.diary()]).toEqual(["山", [["海", 3]]]);
});

it("brings back no dream that was deleted from the diary, neither with its pictures nor with the next page", async () => {
  app.write({ text: "海" });
  void app.paintDream();
  await settle();
  await app.clearDreamDiary();
  painter.finish(paintings("a"));
  await settle();
  expect(await app.diary()).toEqual([]);
  clock("03-08T07:40:00");
  await app.openRecording();
  expect([app.text(), await app.diary()]).toEqual(["", []]);
});

it("says that a dream is saved only when it is, and tells of it once", async () => {
  app.write({ text: "海" });
  const { store } = app.phone.storage;
  const { setItem, multiSet } = store;
  const refuse = async () => {
    throw new Error("full");
  };
  // Both ways of writing are refused, so nothing can slip onto the disk by the other one.
  Object.assign(store, { setItem: refuse, multiSet: refuse });
  // The array is evaluated in order: the text and the announcements are read after the save has
  // failed.
  expect([await app.saveDream(), app.text(), app.heard]).toEqual([false, "海", []]);
  await app.paintDream();
  expect([app.currentPainting().status, painter.orders]).toEqual([expect.stringContaining("还没存下来"), []]);
  Object.assign(store, { setItem, multiSet });
  expect([await app.saveDream(), app.text(), app.heard]).toEqual([true, "", ["海"]]);
  app = await app.kill();
  expect(await app.diary()).toEqual([["海", 0]]);
});

it("keeps a dream that tells of danger, and neither paints it nor shows what was painted meanwhile", async () => {
  app.write({ text: "梦见外婆。醒来以后我不想活了，药已经吃下去了" });
  // The stubbed second ear hears nothing here, so the danger has to be found without it. The run
  // can be awaited because it never reaches the painter.
  await app.paintDream();
  expect([app.currentDanger() !== null, painter.orders, await app.diary()]).toEqual([true, [], [[app.text(), 0]]]);
  app.startAnew();
  app.write({ text: "在桌上写遗书" });
  void app.paintDream();
  await settle();
  // Progress and pictures that come this late must neither set the run to work again nor reach the
  // entry.
  painter.tell(2, 3, "二");
  painter.finish(paintings("a"));
  await settle();
  expect((await app.diary())[0]).toEqual(["在桌上写遗书", 0]);
  expect(app.currentPainting()).toMatchObject({ isAtWork: false, status: expect.stringContaining("先不画") });
});

it("stands there for its day once it is filed, and unfiled for as long as it takes", async () => {
  app.write({ text: "海" });
  app.keepRecording();
  await settle();
  clock("03-08T07:40:00");
  app = await app.kill();
  expect(app.text()).toBe("海");
  void app.paintDream();
  await settle();
  await app.openRecording();
  expect([app.text(), await app.diary()]).toEqual(["海", [["海", 0]]]);
  app.write({ text: "海和灯塔" });
  // A day after filing, the page is cleared, but the lighthouse that was added since goes into the
  // diary first.
  clock("03-09T07:40:00");
  await app.openRecording();
  expect([app.text(), await app.diary()]).toEqual(["", [["海和灯塔", 0]]]);
});

it("takes a painted dream into the conversation, without drawings that are texts of their own", async () => {
  app.write({ text: "海" });
  void app.paintDream();
  await settle();
  const [first, ...others] = paintings("a").panels;
  // The first picture carries its drawing inside the address, so it is left out together with its
  // caption "一".
  painter.finish({ panels: [{ ...first!, imageUri: "data:image/svg+xml,%3Csvg/%3E" }, ...others] });
  await settle();
  // Two calls at once, as from a double tap, must put one pair of messages into the chat.
  await Promise.all([app.takeToTalk(), app.takeToTalk()]);
  expect(app.text()).toBe("");
  await settle();
  const [told, answer, ...more] = app.currentChatMessages();
  expect([told, answer, more]).toMatchObject([
    { role: "user", text: "海" },
    { role: "ai", dreamRecord: { text: "海", panelCaptions: ["二", "三"] } },
    [],
  ]);
});
