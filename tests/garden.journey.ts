/*
 * Tests the garden twice, from opposite ends. The first test writes a grown garden into the
 * phone's storage, restarts the app on it, and then harvests, sows, removes a plant and helps a
 * classmate. The second starts with empty plots, wins and sows a seed in the evening, lets the
 * simulated ring record a night, and checks in the server's ledger that the dew was paid. In both,
 * what the morning builds on has to be in place before wakeAt.
 */
import type { Page } from "playwright-core";
import { expect, vi } from "vitest";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { ARC, slash } from "./slash";
import {
  acceptLegal,
  answerQuestionnaire,
  enterAsGuest,
  leave,
  linkRing,
  logIn,
  openTab,
  press,
  winSeed,
} from "./steps";
import { auditedWalk, enlargeTexts } from "./walk";

const SEEDS: Record<string, string> = { seal_bottle: "缄口种", last_lamp_seed: "末灯种", moon_cup_seed: "量杯种" };
/**
 * Gives the day in UTC. For 09:30 in Shanghai that is 01:30 of the same date, but a time before
 * 08:00 there would give the day before.
 */
const dayOf = (time: Date) => time.toISOString().slice(0, 10);

/** A garden that has just had a good night, with one monster in it. */
async function plantGarden(page: Page, morning: Date): Promise<void> {
  // The day fields of the pest, the help and the garden all carry this date, so morning has to be
  // the same time that wakeAt gets afterwards.
  const today = dayOf(morning);
  // A seed's place in SEEDS is its plot: the three plants take plots 0 to 2, and the next seed
  // goes to index 3, which the screen calls number 4.
  const plants = Object.entries(SEEDS).map(([seedId, seedLabel], plotIndex) => ({
    ...{ plotIndex, seedId, seedLabel, questId: "", vigor: "bloom", wither: 0, plantedNightDate: "2026-01-01" },
    plantedAt: `2026-01-01T14:00:0${plotIndex}Z`,
  }));
  // Sits on the third plant, and the garden then offers dew from 2 of its 3 plants.
  const pest = { id: "own_0", plotIndex: 2, slot: 1, monsterId: "ddl", spawnedDay: today };
  const texts = {
    "@velmo_debug_garden_nourish": "rich",
    "@velmo_chapter7_seed_inventory_v1": JSON.stringify({ stable_stone_seed: 2 }),
    "@velmo_garden_inbound_help_v1": JSON.stringify({ day: today, helpers: [], locked: true }),
    "@velmo_dream_garden_v1": JSON.stringify({ plants, pests: [pest], pestSpawnDay: today, lastNourishDay: today }),
  };
  // The function runs inside the page and sees no variables of the test, so the pairs of key and
  // text are handed over as its argument.
  await page.evaluate((pairs) => window.phone.storage.store.multiSet(pairs), Object.entries(texts));
}
/**
 * Tells the compiler alone what the page's window holds; the import is a type and loads nothing of
 * the simulator here.
 */
declare const window: { phone: typeof import("../simulator/phone")["phone"] };

async function openGarden(page: Page): Promise<void> {
  await openTab(page, "首页");
  await press(page, "展开Velmo的趣味玩法");
  await page.getByRole("button", { name: /^深睡花园/ }).click();
}
const cutThrice = async (page: Page) => {
  for (const ms of [120, 130, 140]) await slash(page, ARC, ms);
};

auditedWalk(
  "harvests, sows, chases a monster and visits a classmate",
  async ({ page, wakeAt, look, visit, hasLargeTexts }) => {
    await acceptLegal(page);
    await enterAsGuest(page);
    if (hasLargeTexts) await enlargeTexts(page);
    await answerQuestionnaire(page, "小夜");
    const morning = timeOf("09:30", 1);
    await plantGarden(page, morning);
    await wakeAt(morning);
    await openGarden(page);
    await press(page, "点亮植株采露 · 2 株");
    await look("garden");
    await press(page, "缄口种 可采露");
    await page.getByText("7 SE", { exact: true }).waitFor();
    // Until the dew has landed, nothing else can be done.
    await page.clock.runFor(1000);
    // A second press on the same plant must be answered with the note that today's dew is taken.
    await press(page, "缄口种 已采露");
    await page.getByText("缄口种 · 已采露 · 这株今天已采过露").waitFor();

    await page.getByRole("button", { name: /^戳戳兽，/ }).click();
    await look("monster");
    await cutThrice(page);
    await page.getByText("压力散开了 · 苗缓过来了").waitFor();

    await visit("我的种子 2", "我的种子");
    await page.getByRole("button", { name: /^稳石种/ }).click();
    await look("sowing");
    await press(page, "播种");
    await page.getByText("「稳石种」已种入第 4 坑").waitFor();
    await visit("我的作物 4", "我的作物");
    await page.getByRole("button", { name: /^末灯种，/ }).click();
    await look("removing");
    await press(page, "移除");
    await leave(page, "关闭");
    await visit("深睡图鉴", "我的深睡图鉴");
    await leave(page, "关闭");
    await visit("玩法说明", "玩法说明");
    await leave(page, "关闭");

    await visit("访同学的园 · 今日驱 0/5", "访同学的园");
    await page.getByRole("button", { name: /×\d$/ }).first().click();
    await look("classmate's garden");
    await page
      .getByRole("dialog")
      .last()
      .getByRole("button", { name: /，点击驱赶$/ })
      .first()
      .click();
    await cutThrice(page);
    await page.getByText("压力散开了 · SE+3").waitFor();
    await press(page, "返回同学列表");
    await page.getByText(/今日 1\/5$/).waitFor();
  },
  { isLong: true },
);

journey("grows a seed of the evening by the night's sleep, and pays its dew once", async ({ newPhone, server }) => {
  const { page, wakeAt } = await newPhone();
  await acceptLegal(page);
  await logIn(page, "13800138000");
  await answerQuestionnaire(page, "小夜");
  // Changes the simulated ring in place, and has to come before linkRing, which needs a ring
  // within reach.
  await page.evaluate(() => Object.assign(window.phone.ring, { isInReach: true, answerMs: 30 }));
  await linkRing(page);
  await leave(page, "返回");
  // The garden's server hears everything and says nothing.
  server.faults.add({ on: ".* /social/garden.*", how: "hang" });
  await openGarden(page);
  await press(page, "去封存瓶结种");
  await winSeed(page);
  await page.getByText("道具包 · 1 颗 · 空坑 7").waitFor();
  await page.getByRole("button", { name: /，1 颗$/ }).click();
  await press(page, "播种");
  // Nobody is sent to fetch another seed, and back again.
  await page.getByRole("button", { name: "今晚静待生长", disabled: true }).waitFor();
  await press(page, "空坑 4");
  await page.getByText("空坑 · 下一次入夜仪式会再结一颗种子").waitFor();

  // 432 minutes are the 7 hours and 12 minutes awaited below. The sleep ends at 06:40, and the app
  // wakes at 08:05 with the whole night behind it.
  await page.evaluate((until) => window.phone.ring.sleep(until, 432), timeOf("06:40", 1).getTime());
  await wakeAt(timeOf("08:05", 1));
  await page.getByText("7小时12分钟").first().waitFor();
  await openGarden(page);
  const ripe = page.getByRole("button", { name: / 可采露$/ });
  const monster = page.getByRole("button", { name: /，点击驱赶$/ });
  await ripe.or(monster).first().waitFor();
  // The test doesn't fix whether a monster comes in the night. The wait above ends with either
  // button, and a monster is chased off before the harvest.
  if (await monster.isVisible()) {
    await monster.click();
    await cutThrice(page);
  }
  await ripe.click();
  await page.getByText("7 SE", { exact: true }).waitFor();
  // Reads the ledger anew at each call, because the entry may reach the server later than the
  // screen shows the dew.
  const harvests = () =>
    server.store
      .list<{ description: string; amount: number }[]>("ledger")
      .flatMap(({ value }) => value)
      .filter(({ description }) => description === "深睡花园 · 月光露珠");
  await vi.waitUntil(() => harvests().length, { timeout: 10_000 });
  // Arrays must also match in length, so a second payment that is in the ledger by now fails the
  // test.
  expect(harvests()).toMatchObject([{ amount: 7 }]);
});
