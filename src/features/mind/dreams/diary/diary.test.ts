/*
 * Runs the dream diary and its bottles on simulated phones against a real server that is started
 * anew for each test. A phone is started with startPhone, logged in where it must share an
 * account, and synced by hand with bootstrapSync, so the order of those calls decides which phone
 * learns what and when. The tests then compare the stored state of the phones, the server's copy,
 * and the picture files on a phone's disk.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, copiesOf, startApp } from "@tests/phones";
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";
import type { DreamEntry } from "./types";

let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  // A stubbed fetch would otherwise outlive its test and stand between the next phone and its
  // server.
  vi.unstubAllGlobals();
  await server.close();
});
afterAll(() => vi.restoreAllMocks());

async function startPhone() {
  const app = await startApp(server);
  // The stores are module-level state, so they are imported here, after startApp; static imports
  // at the top would give two phones one and the same diary.
  const [diary, pictures, files, bottles, clear] = await Promise.all([
    import("./diaryStore"),
    import("../pictures/pictureFiles"),
    import("@/platform/fileSystem"),
    import("./bottles"),
    import("./clearDiary"),
  ]);
  return {
    ...app,
    ...diary,
    ...pictures,
    ...files,
    ...bottles,
    ...clear,
    texts: () => diary.dreamDiary.get().map(({ text }) => text),
  };
}

const dreamAt = (minute: number, text: string, imageUris: string[] = []): DreamEntry => {
  // The diary is ordered by the 13 digits in an id, since the date is the same for all: minute 1
  // gives dream_1772838060000_abcdef, which sorts below minute 2.
  const id = `dream_${Date.parse("2026-03-07T07:00:00+08:00") + minute * 60_000}_abcdef`;
  return { id, date: "2026-03-07", text, tags: [], mood: "平静", imageUris };
};

it("brings the dreams and bottles of two phones together, the newest first", async () => {
  const [first, second] = [await startPhone(), await startPhone()];
  await first.logIn("13800138000");
  await second.logIn("13800138000");
  await first.addDreamEntry(dreamAt(1, "海"));
  await second.addDreamEntry(dreamAt(2, "山"));
  await first.addDreamEntry(dreamAt(3, "猫"));
  await Promise.all([first, second].map((phone) => phone.throwBottle(dreamAt(0, "晒太阳"))));
  // The first phone syncs again at the end, to receive what the second has brought in meanwhile.
  for (const phone of [first, second, first]) await phone.bootstrapSync();
  expect([first.texts(), second.texts()]).toEqual([
    ["猫", "山", "海"],
    ["猫", "山", "海"],
  ]);
  expect(copiesOf(server, "dream_diary")).toMatchObject([[{ text: "猫" }, { text: "山" }, { text: "海" }]]);
  // Both bottles hold the same dream, yet neither replaces the other: the merge goes by id, and
  // throwBottle makes a new one for every throw.
  expect([first.dreamBottles.get(), second.dreamBottles.get()]).toMatchObject([{ length: 2 }, { length: 2 }]);
});

it("shows the diary at once, and brings painted pictures home behind its back", async () => {
  const phone = await startPhone();
  phone.hardware.disk.mount();
  const calls: string[] = [];
  const send = globalThis.fetch;
  vi.stubGlobal("fetch", async (address: string, init?: RequestInit) => {
    if (!address.startsWith("https://a.test/")) return send(address, init);
    calls.push(address);
    return address.includes("gone") ? new Response("", { status: 404 }) : new Response("picture");
  });
  const svg = "data:image/svg+xml,%3Csvg%2F%3E";
  const drawn = await phone.persistDreamImageUris([svg], "a.b");
  expect([drawn[0]?.endsWith("/dream-images/a_b_0.svg"), await phone.readTextFile(drawn[0] ?? "")]).toEqual([
    true,
    "<svg/>",
  ]);

  // These are reversed below, so that gone4 stands directly after the dream whose pictures can be
  // fetched.
  const dead = Array.from({ length: 5 }, (_, index) => dreamAt(index, "旧", [`https://a.test/gone${index}`]));
  const kept = dreamAt(9, "新", ["https://a.test/1", "https://a.test/2"]);
  await phone.dreamDiary.change(() => [kept, ...dead.reverse()]);
  expect(phone.texts()).toHaveLength(6);
  // Two good addresses are asked once, and three dead ones twice. After three failures the
  // remaining two dreams are given up without a request. Dreams are handled one after another, so
  // by then the newest has its new places.
  await vi.waitFor(() => expect(calls).toHaveLength(2 + 3 * 2));
  const [newest, older] = phone.dreamDiary.get();
  const places = newest!.imageUris!;
  expect(newest!.imageUri).toBe(places[0]);
  expect(await Promise.all(places.map(phone.readTextFile))).toEqual(["picture", "picture"]);
  expect(older!.imageUris).toEqual(["https://a.test/gone4"]);

  // A path from another app directory must still lead to the file that lies in the present one.
  const moved = places[0]!.replace("phone", "phone-before-its-update");
  expect(await phone.findDreamImage(moved)).toBe(places[0]);
  expect(await phone.findDreamImage(places[0]!.replace("_0", "_7"))).toBeNull();
  await phone.dropDreamImages();
  expect(await phone.findDreamImage(places[0]!)).toBeNull();
});

it("clears the diary on all phones with its pictures, or not at all", async () => {
  const [first, second] = [await startPhone(), await startPhone()];
  first.hardware.disk.mount();
  for (const phone of [first, second]) await phone.logIn("13800138000");
  await first.addDreamEntry(dreamAt(1, "海"));
  for (const phone of [first, second]) await phone.bootstrapSync();
  const [picture = "", letter = ""] = [
    ...(await first.persistDreamImageUris(["data:image/svg+xml,%3Csvg%2F%3E"], dreamAt(1, "").id)),
    ...(await first.persistDreamImageUris(["data:image/svg+xml,%3Csvg%2F%3E"], "standin_1")),
  ];

  const { store } = first.hardware.storage;
  const { setItem, multiSet } = store;
  const refuse = () => Promise.reject(new Error("full"));
  // Every write now fails, so throwing and clearing must both leave things as they were, in memory
  // as well.
  Object.assign(store, { setItem: refuse, multiSet: refuse });
  expect([await first.throwBottle(dreamAt(0, "晒太阳")), first.dreamBottles.get()]).toEqual([null, []]);
  expect([await first.clearDreamDiary(), first.texts(), await first.findDreamImage(picture)]).toEqual([
    false,
    ["海"],
    picture,
  ]);
  Object.assign(store, { setItem, multiSet });
  expect([await first.clearDreamDiary(), first.texts()]).toEqual([true, []]);
  // Only pictures filed under the ids of the cleared dreams go; the one kept for standin_1 stays.
  expect([await first.findDreamImage(picture), await first.findDreamImage(letter)]).toEqual([null, letter]);
  // No sync has been started on the second phone since the clearing. Its old copy of 海 must not
  // bring that dream back, while the newly written 山 must survive.
  await second.addDreamEntry(dreamAt(2, "山"));
  for (const phone of [first, second, first]) await phone.bootstrapSync();
  expect([first.texts(), second.texts()]).toEqual([["山"], ["山"]]);
});
