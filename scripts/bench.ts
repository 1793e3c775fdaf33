import type { Page } from "playwright-core";
import { closeBrowser, openWorld, type Phone, type World } from "../tests/harness";
import { acceptLegal, answerQuestionnaire, logIn, press } from "../tests/steps";
import { threeYears } from "./threeYears";

/** How quick the app is on a new phone, and after three years of use. Run it on a machine that does nothing else. */
const ROUNDS = 9;
const NIGHTS = 1000;
/** Each way leads past the conversation, the fullest of the screens. */
const TABS = ["Velmo", "首页"];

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
  await page.getByRole("button", { name: /^晨间打卡，/ }).click();
  await press(page, "还行");
  await press(page, "23:00 前");
  const start = performance.now();
  await press(page, "完成晨间打卡");
  await page.getByText("昨夜睡得怎样？").waitFor({ state: "hidden" });
  return performance.now() - start;
}

/** All that the page holds: scripts and their data, the document, and the database that runs beside them. */
const usedMemory = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const { measureUserAgentSpecificMemory: measureBytes } = performance as unknown as Record<string, unknown>;
    const { bytes } = await (measureBytes as () => Promise<{ bytes: number }>).call(performance);
    return bytes / 2 ** 20;
  });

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

/** What the server has of this user in a domain. */
function cloudOf(world: World, number: string) {
  const users = world.server.store.list<{ id: string; phone?: string }>("user");
  const id = users.find(({ value }) => value.phone === number)?.value.id;
  const keyOf = (domain: string) => `user:${id}:${domain}`;
  return {
    get: (domain: string) => world.server.store.get<{ version: number; data: unknown }>("domain", keyOf(domain)),
    put(domain: string, data: unknown) {
      const version = (this.get(domain)?.version ?? 0) + 1;
      world.server.store.set("domain", keyOf(domain), { domain, version, data });
      return version;
    },
  };
}

/** The history comes down from the cloud. What the phone then sends back shows that it really holds it. */
async function liveThreeYears(world: World, phone: Phone, number: string): Promise<void> {
  const cloud = cloudOf(world, number);
  const versions = Object.entries(threeYears(NIGHTS)).map(
    ([domain, data]) => [domain, cloud.put(domain, data)] as const,
  );
  const given = new Map(versions);
  await phone.restart();
  const until = Date.now() + 90_000;
  const isSentBack = (domain: string) => (cloud.get(domain)?.version ?? 0) > (given.get(domain) ?? 0);
  while (!["user_facts", "chat_messages"].every(isSentBack)) {
    if (Date.now() > until) throw new Error("The history did not arrive on the phone.");
    await phone.page.waitForTimeout(500);
  }
  const count = (data: unknown) => (Array.isArray(data) ? data.length : 0);
  const facts = cloud.get("user_facts")?.data as { facts?: unknown } | undefined;
  const messages = cloud.get("chat_messages")?.data;
  console.log(`The full phone holds ${count(facts?.facts)} facts and ${count(messages)} messages.`);
}

async function measurePhone(world: World, number: string, isFull: boolean) {
  const phone = await world.newPhone();
  await acceptLegal(phone.page);
  await logIn(phone.page, number);
  await answerQuestionnaire(phone.page, "小夜");
  await phone.page.waitForTimeout(3000);
  if (isFull) await liveThreeYears(world, phone, number);
  const result = await measure(phone);
  if (isFull) {
    await phone.page.waitForTimeout(3000);
    const nights = cloudOf(world, number).get("sleep_nights")?.data as unknown[];
    console.log(`It keeps the newest ${nights.length} of ${NIGHTS} nights.`);
  }
  await phone.context.close();
  return result;
}

const world = await openWorld();
const empty = await measurePhone(world, "13800138000", false);
const full = await measurePhone(world, "13900139000", true);
const table = Object.entries(empty).map(([what, value]) => {
  const later = full[what] ?? 0;
  return { what, "new phone": value.toFixed(1), "three years": later.toFixed(1), ratio: (later / value).toFixed(2) };
});
console.table(table);
await world.close();
await closeBrowser();
