/*
 * Runs the developer rows against a real server and a started app, without rendering the page.
 * `open` gives a phone whose `tap` finds a row by title and runs its work, as the page would after
 * a refresh. The tests check that the circles close, that a failed write is never told as success,
 * and that work begun under one account does not reach the next.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, startApp } from "@tests/phones";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

const ANNA = "13800138000";
const BEN = "13900139000";

let server: RunningServer;
beforeEach(async () => {
  for (const level of ["warn", "log", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  await server.close();
});

async function open() {
  const app = await startApp(server);
  // Imported here and not at the top, so that these modules load only after the app has been
  // started.
  const [{ DEV_SECTIONS }, { readDevSettings }, { dreamGarden }, { chapter7Session }] = await Promise.all([
    import("./sections"),
    import("./devSettings"),
    import("@/features/play/garden/store/dreamGarden"),
    import("@/features/play/ritual/tonight/session"),
  ]);
  return {
    ...app,
    garden: () => dreamGarden.get().plants.length,
    drawn: () => chapter7Session.get().drawnEventId,
    /** Taps a row as it stands now; answers what is said then. */
    async tap(title: string, choice = "") {
      // Read anew for each tap: the circles move on from the value in the settings, and an old
      // snapshot would set the same one again.
      const settings = await readDevSettings();
      const row = DEV_SECTIONS.flatMap(({ rows }) => rows(settings)).find((other) => other.title === title);
      // A title that matches no row gives undefined, the same as work with nothing to say.
      return row?.act(choice);
    },
  };
}

it("leads around each circle, and on to the next act after the last", async () => {
  const phone = await open();
  const turns = async (title: string, count: number) => {
    const told: unknown[] = [];
    for (let turn = 0; turn < count; turn++) told.push((await phone.tap(title))?.[1]);
    return told;
  };
  // Taps one to six lock a device type each, the seventh unlocks and the eighth is back at the
  // first, so the circle has seven places.
  const locks = await turns("DEBUG_DEVICE_LOCK", 8);
  expect(locks[0]).toBe("已锁定：仅 CRP 戒指。扫描与连接仅该类型，且不会互断其它 SDK。");
  expect(locks[6]).toBe("已解除锁定，可扫描/连接全部设备类型。");
  expect(locks[7]).toBe(locks[0]);
  // Four forced modes and then the automatic one, which has its own words.
  expect(await turns("强制滋养日", 5)).toEqual([
    "已设为：强制丰收日（可采）。打开花园即可测可采/不可采。",
    "已设为：强制养护日（可采）。打开花园即可测可采/不可采。",
    "已设为：强制维持日（不可采）。打开花园即可测可采/不可采。",
    "已设为：强制伤苗日（不可采）。打开花园即可测可采/不可采。",
    "已恢复跟随昨夜睡眠。",
  ]);
  // The first tap takes index 0, so tap 28 reaches the last act at index 27 and tap 29 wraps
  // round.
  await turns("强制抽中下一幕仪式", 28);
  expect(phone.drawn()).toBe("E30");
  await turns("强制抽中下一幕仪式", 1);
  expect(phone.drawn()).toBe("E03");
});

it("says that something is written only when it is", async () => {
  const phone = await open();
  const { faults } = phone.hardware.storage;
  const titles = ["写入园态预设", "给同学园刷压力怪", "重置今日访园", "强制抽中回信台", "重置压力粉碎室"];
  faults.writes = true;
  // The choice matters only to the preset row; the others ignore it. The title is passed to
  // `expect` to name the row that failed.
  for (const title of titles) await expect(phone.tap(title, "six_stages"), title).rejects.toThrow();
  faults.writes = false;
  // An outcome is a pair of title and message, so a length of 2 means that success was told once
  // writes work again.
  for (const title of titles) expect(await phone.tap(title, "six_stages"), title).toHaveLength(2);
});

it("leaves a user his session, and the next one his garden", async () => {
  const phone = await open();
  await phone.logIn(ANNA);
  const token = await phone.getApiToken();
  await phone.tap("测试梦境插画 API");
  // A refreshed guest session would have replaced the token; the same one shows that the user
  // stayed logged in.
  expect(await phone.getApiToken()).toBe(token);

  const { store } = phone.hardware.storage;
  // Kept before the spies take their places; calling the replaced functions from inside them would
  // loop.
  const [write, ask] = [store.setItem, globalThis.fetch];
  let goOn = () => {};
  // One gate holds back both the write of the debug seed and the request for the peers, until goOn
  // opens it.
  const gate = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  const storing = vi.spyOn(store, "setItem").mockImplementation(async (key, text) => {
    if (key === "@velmo_debug_garden_seed") await gate;
    return write(key, text);
  });
  const asking = vi.spyOn(globalThis, "fetch").mockImplementation(async (address, request) => {
    if (String(address).endsWith("/social/garden/peers")) await gate;
    return ask(address, request);
  });
  const late = phone.tap("满园单阶段", "fill_ready");
  const peers = phone.tap("拉取远端同学列表");
  // Waits until both pieces of work hang at the gate, so that the change of account falls in their
  // midst.
  await vi.waitFor(() => {
    expect(storing).toHaveBeenCalledWith("@velmo_debug_garden_seed", expect.anything());
    expect(asking).toHaveBeenCalledWith(expect.stringContaining("/peers"), expect.anything());
  });
  await phone.logoutAccount();
  await phone.logIn(BEN);
  goOn();
  // The late preset must fail instead of planting in the new account's garden, and the peers
  // fetched for the former account must be dropped without a word.
  await expect(late).rejects.toThrow();
  expect(await peers).toBeUndefined();
  expect(phone.garden()).toBe(0);
});
