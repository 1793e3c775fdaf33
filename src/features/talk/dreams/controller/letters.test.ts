/*
 * Plays the life of dream letters on a simulated phone: a wish in the evening, the letter next
 * morning, its reward, its message and its place in the diary. openPhone loads the app's modules
 * afresh over a disk, so opening a second phone on the same disk is a restart. Tests move the
 * clock with at(), let the user call with visit(), and compare what is left by count(). The tests
 * lean on local time, as ids hold the moment of the dispatch and letters come by morning.
 */
import type { Disk } from "@tests/phones";
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";

for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
// Only Date is faked; real timers and promises go on, so awaited work and vi.waitFor still finish.
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-01T23:30:00") }));
afterEach(() => {
  // One test below changes the zone for the whole process. The ids written out in other tests are
  // right only in this one.
  process.env.TZ = "Asia/Shanghai";
  vi.useRealTimers();
});
afterAll(() => vi.restoreAllMocks());

/** Sets the time, by the phone's own clock. */
const at = (time: string) => vi.setSystemTime(new Date(`${time}:00`));
const LETTER = /^梦境来信 · 带回/;

/** Velmo's dreams alone, on a phone without a network. */
async function openPhone(disk: Disk = new Map()) {
  // Without this the imports would hand back the modules of the phone before, with all they
  // remember, and a restart would prove nothing.
  vi.resetModules();
  // Set before the imports, so that the disk is there for whatever a module reads while it loads.
  (globalThis as { phoneDisk?: Disk }).phoneDisk = disk;
  const [engine, store, dispatch, own, messages, chat, energy, bag, { phone }] = await Promise.all([
    import("@/features/mind/dreams/proxy/reveal"),
    import("@/features/mind/dreams/proxy/standinStore"),
    import("@/features/mind/dreams/proxy/dispatch"),
    import("@/features/mind/dreams/proxy/ownDreams"),
    import("./messages"),
    import("@/features/talk/chat/model/chatStore"),
    import("@/features/user/energy/energyStore"),
    import("@/features/mind/seeds/bag"),
    import("@simulator/phone"),
  ]);
  // The stores must be read from the disk first: count() looks at what they hold in memory.
  await Promise.all([store.loadDreamStandin(), chat.loadChatMessages(), energy.loadEnergyState()]);
  return {
    ...{ ...engine, ...store, ...dispatch, ...own, ...messages, ...chat, ...energy, ...bag, disk, phone },
    pictures: () => phone.disk.list("file:///phone/documents/dream-images/"),
    /** The user opens Velmo's tab, and reads whatever letter waits for him. */
    async visit() {
      // Order matters: a letter has to be revealed before it can be found waiting. One visit posts
      // one letter at most, and answers null or the like when none waits.
      await engine.tryRevealPendingReports("off_duty");
      const letter = messages.findWaitingLetter();
      if (letter) await messages.postLetter(letter);
      return letter;
    },
    /** All that one letter may leave behind, each time it is counted. */
    async count() {
      // Payments are listed one by one, not summed up, so a letter rewarded twice would show as
      // [5, 5].
      const { totalDispatches, collectedKeepsakes, topImagery } = store.standinProfile.get();
      return {
        letters: store.standinReports
          .get()
          .map(({ id, title, isPosted, isRewarded }) => [id, title, isPosted, isRewarded]),
        missions: store.standinMissions.get().map(({ status }) => status),
        messages: chat.currentChatMessages().filter(({ standinReport }) => standinReport).length,
        paid: energy
          .getEnergyTransactions()
          .flatMap(({ description, amount }) => (LETTER.test(description) ? amount : [])),
        seeds: bag.inventoryTotal(await bag.loadSeedInventory()),
        profile: { totalDispatches, collectedKeepsakes, topImagery },
      };
    },
  };
}

/** What the phone's disk held after each write: it may have died there. */
function photographDisk(disk: Disk): Disk[] {
  // Replaces the set method of the disk's text store, so the store must exist before this is
  // called.
  const pictures: Disk[] = [];
  const texts = disk.get("velmo-kv") as Map<string, string>;
  const set = texts.set.bind(texts);
  // False while a picture is due. The first write of a group orders it; further writes before the
  // microtask runs find it ordered already.
  let isTaken = true;
  texts.set = (key, text) => {
    // Texts that are written together come in one go: they make one picture.
    if (isTaken)
      queueMicrotask(() => {
        isTaken = true;
        // Each store is copied, or later writes would change the earlier pictures too. The copies
        // have the plain set method, so phones opened on them take no pictures.
        pictures.push(new Map([...disk].map(([name, store]) => [name, new Map(store)])));
      });
    isTaken = false;
    return set(key, text);
  };
  return pictures;
}

/**
 * The risk "curious" makes a letter that ends in a choice, and its mission waits as
 * "choice_pending". Tests that want no open choice use "calm" instead.
 */
const WISH = { wish: "替我去见外婆", persona: "child_self", risk: "curious", bedtimeClosing: "她好吗" } as const;

it("brings one letter, one reward and one message, wherever the phone dies on the way", async () => {
  const phone = await openPhone();
  await phone.createStandinDispatch(WISH);
  at("2026-03-02T07:40");
  // Begun after the dispatch, so the mission is on the disk in every picture and a letter can
  // still come of it.
  const deaths = photographDisk(phone.disk);
  await phone.visit();
  const undisturbed = await phone.count();
  // The number in the letter's id is the moment of the dispatch, 23:30 on 1 March, not that of the
  // visit.
  expect(undisturbed).toEqual({
    letters: [["report_1772379000000", "Velmo在外婆那儿等你", true, true]],
    missions: ["choice_pending"],
    messages: 1,
    paid: [5],
    seeds: 1,
    profile: { totalDispatches: 1, collectedKeepsakes: { warm_stone: 1 }, topImagery: { 路: 1, 光: 1, 风: 1 } },
  });
  // With few or no pictures the loop below would pass without having tested much.
  expect(deaths.length).toBeGreaterThan(6);
  for (const disk of deaths) {
    const again = await openPhone(disk);
    await again.visit();
    // The second visit must change nothing: a letter already posted may not come again.
    await again.visit();
    // Tried again until it holds, since some work may still be under way when a visit returns.
    await vi.waitFor(async () => expect(await again.count()).toEqual(undisturbed));
    const tasks = again.getEnergyTransactions().filter(({ description }) => description.includes("拆阅梦境来信"));
    // This payment has a description of its own and isn't in count(). It may be missing after a
    // death, but not doubled.
    expect(tasks.length).toBeLessThanOrEqual(1);
  }
});

it("keeps her letters in line while nobody is there to read them, the oldest first", async () => {
  const phone = await openPhone();
  await phone.createStandinDispatch({ ...WISH, risk: "calm" });
  at("2026-03-02T07:40");
  // Reveals the letter without posting it, so it still waits when the second one arrives.
  await phone.tryRevealPendingReports("off_duty");
  at("2026-03-02T23:10");
  await phone.createStandinDispatch({ ...WISH, wish: "海边", risk: "calm" });
  at("2026-03-03T07:40");
  const again = await openPhone(phone.disk);
  await again.tryRevealPendingReports("off_duty");
  // Each visit takes one letter from the line; the third finds it empty.
  const titles = [(await again.visit())?.title, (await again.visit())?.title, await again.visit()];
  expect(titles).toEqual(["Velmo在外婆那儿等你", "Velmo在海边等你", null]);
});

it("shows that a picture's name goes on", async () => {
  const phone = await openPhone();
  await phone.createStandinDispatch({ ...WISH, risk: "calm" });
  at("2026-03-02T07:40");
  const told: string[] = [];
  await phone.tryRevealPendingReports("off_duty", (line) => void told.push(line));
  // A long caption is cut, and the ellipsis says so.
  expect(told).toContain("插画 1/3：薄雾里出现你想见的地…");
});

// Two moments in the making of a letter: while it is being put in order, and at its last picture.
it.each(["正在整理", "插画 3/3"])(
  "leaves nothing to the next account when the first one's ends at %s",
  async (step) => {
    const phone = await openPhone();
    phone.phone.disk.mount();
    await phone.createStandinDispatch(WISH);
    at("2026-03-02T07:40");
    const { registeredStores } = await import("@/core/storeRegistry");
    // The account ends inside the progress report, in the middle of the work: the stores forget
    // what they hold and the disk is emptied. What goes on afterwards must not write the old
    // letter back.
    const letter = phone.tryRevealPendingReports("off_duty", (told) => {
      if (!told.includes(step)) return;
      for (const { forget } of registeredStores()) forget();
      phone.disk.get("velmo-kv")?.clear();
    });
    expect(await letter).toBeNull();
    // Read anew from the disk, so that anything written after the clearing would show.
    await phone.loadDreamStandin();
    expect(await phone.count()).toMatchObject({ letters: [], missions: [], messages: 0, paid: [], seeds: 0 });
    expect(phone.pictures()).toEqual([]);
  },
);

it("throws away the pictures of a letter that makes room, unless the diary shows them", async () => {
  const phone = await openPhone();
  phone.phone.disk.mount();
  const { saveStandinToDiary } = await import("@/features/mind/dreams/proxy/lettersInDiary");
  for (const day of [1, 2, 3, 4]) {
    at(`2026-03-0${day}T23:30`);
    await phone.createStandinDispatch({ ...WISH, risk: "calm" });
    at(`2026-03-0${day + 1}T07:40`);
    const letter = await phone.visit();
    if (!letter || day !== 2) continue;
    await saveStandinToDiary(letter);
    // With the two real letters these make fifty, and the letters of the following nights need
    // room. Each copy has its own ids, so it counts as another letter.
    const others = Array.from({ length: 48 }, (_, index) => ({ ...letter, id: `${index}`, missionId: `${index}` }));
    await phone.standinReports.change((letters) => [...others, ...letters]);
  }
  // The part after the first underscore is the time of the dispatch in milliseconds, which gives
  // the evening a picture belongs to. Night 1 is gone; night 2 was saved to the diary.
  const nights = new Set(phone.pictures().map((name) => new Date(Number(name.split("_")[1])).getDate()));
  expect([...nights]).toEqual([2, 3, 4]);
});

// Los Angeles changes to summer time on 8 March 2026, within these two weeks; Shanghai has no such
// change. The last number is how many wishes of his own are taken in fourteen evenings.
it.each([
  ["Asia/Shanghai", "never chooses", () => false, 7],
  ["America/Los_Angeles", "never chooses", () => false, 7],
  ["Asia/Shanghai", "chooses now and then", (day: number) => day % 3 === 1, 5],
  ["Asia/Shanghai", "always chooses", () => true, 1],
])("takes wishes of his own for two weeks in %s from somebody who %s", async (zone, _, chooses, wishes) => {
  process.env.TZ = zone;
  // Set again because the time before each test was reckoned in the old zone.
  at("2026-03-01T23:30");
  const phone = await openPhone();
  let own = 0;
  for (let day = 1; day <= 14; day++) {
    at(`2026-03-${String(day).padStart(2, "0")}T23:30`);
    const open = phone.standinMissions.get().find(({ status }) => status === "choice_pending");
    // An evening goes either to the open choice or to a new wish. A wish that is refused brings no
    // mission and isn't counted, so somebody who always chooses has just the one from the first
    // evening.
    if (open && chooses(day)) expect(await phone.applyBranchChoice(open.id, "a")).toHaveProperty("mission");
    else if ((await phone.createStandinDispatch(WISH)).mission) own += 1;
    at(`2026-03-${String(day + 1).padStart(2, "0")}T07:40`);
    await phone.visit();
  }
  expect(own).toBe(wishes);
  const { letters, messages } = await phone.count();
  // Every letter came into the conversation, and none came twice.
  expect(messages).toBe(letters.length);
  // The wish doesn't grow with its choices.
  expect(new Set(phone.standinMissions.get().map(({ wish }) => wish)).size).toBeLessThanOrEqual(2);
});

it("dreams on by herself after two evenings without a wish, and once a day", async () => {
  const phone = await openPhone();
  const dreamOn = () => phone.maybeCreateAutonomousMission("guarding");
  // Nothing has been wished for yet, so there is no dream of her own either.
  expect(await dreamOn()).toBeNull();
  await phone.createStandinDispatch({ ...WISH, risk: "calm" });
  at("2026-03-02T07:40");
  await phone.visit();
  at("2026-03-02T23:30");
  // 2 March is the first evening without a wish; the second, 3 March, is when she may go.
  expect(await dreamOn()).toBeNull();
  at("2026-03-03T23:30");
  // Asked on an evening that is otherwise right, so the refusal comes from "active" alone.
  expect(await phone.maybeCreateAutonomousMission("active")).toBeNull();
  expect(await dreamOn()).toMatchObject({
    ...{ wish: "沿着「Velmo在外婆那儿等你」的路继续走，留意路", persona: "child_self", source: "autonomous" },
    ...{ isAutonomous: true, continuationOfId: "standin_1772379000000" },
  });
  // The same evening once more: the dream just made uses up the day.
  expect(await dreamOn()).toBeNull();
});

it("rewards lying in once, and nobody whose plan has him get up", async () => {
  const phone = await openPhone();
  await phone.createStandinDispatch({ ...WISH, risk: "calm" });
  at("2026-03-02T07:40");
  await phone.visit();
  const { setPlanModeForTests } = await import("@/features/user/planMode/planMode");
  const { PLAN_MODE_OFF } = await import("@/features/user/planMode/planPolicy");
  setPlanModeForTests({ ...PLAN_MODE_OFF, level: "partial" });
  // Asked with 8, which is accepted below once the plan is gone, so it is the plan that refuses
  // here.
  expect(await phone.maybeCreateLazyBedEpisode(8)).toBeNull();
  setPlanModeForTests(null);
  // The clock stays at 07:40 throughout; the number passed in makes the difference between 7 and
  // 8.
  expect(await phone.maybeCreateLazyBedEpisode(7)).toBeNull();
  expect(await phone.maybeCreateLazyBedEpisode(8)).toMatchObject({ source: "lazy_bed", persona: "cat" });
  expect(await phone.maybeCreateLazyBedEpisode(8)).toBeNull();
});

it("files a letter under its own day, and earns for that once", async () => {
  const phone = await openPhone();
  await phone.createStandinDispatch(WISH);
  at("2026-03-02T07:40");
  const letter = await phone.visit();
  const { handleStandinMerge, handleStandinSaveDiary } = await import("./deeds");
  const { addDreamEntry, dreamDiary } = await import("@/features/mind/dreams/diary/diaryStore");
  // Must come before addDreamEntry: the diary has no dream yet to merge with.
  expect(await handleStandinMerge(letter?.id ?? "")).toBeNull();
  const balance = () => phone.getEnergyAccount().balance;
  // Taken after the visit, so the letter's own reward isn't part of the difference.
  const before = balance();
  expect(await handleStandinSaveDiary(letter?.id ?? "")).toBe(true);
  expect(await handleStandinSaveDiary(letter?.id ?? "")).toBe(true);
  // Both calls answer true, as the letter stands in the diary each time, but the 8 are earned
  // once.
  expect(balance() - before).toBe(8);
  // One entry after two saves, dated by the morning the letter came, not by the evening of the
  // wish.
  expect(dreamDiary.get()).toMatchObject([{ id: `standin-diary-${letter?.id}`, date: "2026-03-02" }]);
  await addDreamEntry({ id: "dream_1", date: "2026-03-02", text: "我从楼上跳下去了", tags: [], mood: "不安" });
  // A fall told as a dream isn't heard as danger; if it were, the merge would answer null.
  expect(await handleStandinMerge(letter?.id ?? "")).toContain("两条平行的河");
});
