import type { Page } from "playwright-core";
import { closeBrowser, openWorld, type Phone, type World } from "../tests/harness";
import { acceptLegal, answerQuestionnaire, logIn, press } from "../tests/steps";
import { threeYears } from "./threeYears";

/** How quick the app is on a new phone, and after three years of use. Run it on a machine that does nothing else. */
const ROUNDS = 9;
const TABS = ["设备", "Velmo", "发现", "首页"];

const median = (values: number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

async function rounds(measure: () => Promise<number>): Promise<number> {
  const values: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) values.push(await measure());
  return median(values);
}

const openedIn = async ({ page, restart }: Phone): Promise<number> => {
  const start = performance.now();
  await restart();
  await page.getByRole("tab", { name: "首页" }).waitFor();
  return performance.now() - start;
};

/** What one tap costs before the next picture can be drawn: handlers, rendering and layout. */
const tapTab = (page: Page, name: string): Promise<number> =>
  page.getByRole("tab", { name }).evaluate(async (tab) => {
    const start = performance.now();
    (tab as HTMLElement).click();
    await Promise.resolve();
    document.body.getBoundingClientRect();
    return performance.now() - start;
  });

const typeLetter = (page: Page): Promise<number> =>
  page.getByRole("textbox", { name: "给Velmo的消息" }).evaluate((field) => {
    const box = field as HTMLTextAreaElement;
    const { set } = Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value") ?? {};
    const start = performance.now();
    set?.call(box, `${box.value}晚`);
    box.dispatchEvent(new Event("input", { bubbles: true }));
    document.body.getBoundingClientRect();
    return performance.now() - start;
  });

async function saveCheckIn(page: Page): Promise<number> {
  await press(page, "晨间打卡");
  await press(page, "还行");
  await press(page, "23:00 前");
  const start = performance.now();
  await press(page, "完成晨间打卡");
  await page.getByText("昨夜睡得怎样？").waitFor({ state: "hidden" });
  return performance.now() - start;
}

async function usedMemory(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send("HeapProfiler.collectGarbage");
  const { usedSize } = await session.send("Runtime.getHeapUsage");
  return usedSize / 2 ** 20;
}

async function measure(phone: Phone): Promise<Record<string, number>> {
  const { page } = phone;
  const start = await rounds(() => openedIn(phone));
  await page.waitForTimeout(3000);
  let tab = 0;
  const tabSwitch = await rounds(async () => {
    const spent = await tapTab(page, TABS[tab++ % TABS.length] ?? "");
    await page.waitForTimeout(400);
    return spent;
  });
  await tapTab(page, "Velmo");
  await page.waitForTimeout(500);
  const keyPress = await rounds(() => typeLetter(page));
  await tapTab(page, "首页");
  return {
    "first usable screen, ms": start,
    "tab switch, ms": tabSwitch,
    "key press in the composer, ms": keyPress,
    "save of a check-in, ms": await rounds(() => saveCheckIn(page)),
    "memory used, MB": await usedMemory(page),
  };
}

async function measurePhone(world: World, number: string, nights: number) {
  const phone = await world.newPhone();
  await acceptLegal(phone.page);
  await logIn(phone.page, number);
  await answerQuestionnaire(phone.page, "小夜");
  if (nights > 0) {
    const user = world.server.store
      .list<{ id: string; phone?: string }>("user")
      .find(({ value }) => value.phone === number);
    await phone.page.waitForTimeout(2000);
    for (const [domain, data] of Object.entries(threeYears(nights))) {
      const key = `user:${user?.value.id}:${domain}`;
      const version = (world.server.store.get<{ version: number }>("domain", key)?.version ?? 0) + 1;
      world.server.store.set("domain", key, { domain, version, data });
    }
    // The consent comes with the first start, what it lets in with the second.
    for (let start = 0; start < 2; start += 1) {
      await phone.restart();
      await phone.page.waitForTimeout(5000);
    }
  }
  const result = await measure(phone);
  await phone.context.close();
  return result;
}

const world = await openWorld();
const empty = await measurePhone(world, "13800138000", 0);
const full = await measurePhone(world, "13900139000", 1000);
const table = Object.entries(empty).map(([what, value]) => {
  const later = full[what] ?? 0;
  return { what, "new phone": value.toFixed(1), "three years": later.toFixed(1), ratio: (later / value).toFixed(2) };
});
console.table(table);
await world.close();
await closeBrowser();
