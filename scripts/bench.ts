import type { Page } from "playwright-core";
import type { phone } from "../simulator/phone";
import { LAUNCH_LAYOUT } from "../src/ui/launchLayout";
import { closeBrowser, openWorld, type Phone, type World } from "../tests/harness";
import { acceptLegal, answerQuestionnaire, checkIn, draftOf, logIn, press } from "../tests/steps";
import { inCloud, onPhone, RADAR } from "./threeYears";

/**
 * How quick the app is on a new phone, and after three years with a ring, a bed and a radar. Whatever else the machine does
 * only adds to a figure: the least of several rounds comes nearest to what the app itself costs. All of it once more with
 * the processor slowed, as on a phone of some years.
 */
const ROUNDS = 12;
const SLOWED = 6;
const NIGHTS = 1000;
/** Until then a tap feels answered at once, on the slowed processor too. */
const TAP_LIMIT_MS = 100;

type Figures = Record<string, number>;
declare const window: { phone: typeof phone };

async function least(measure: () => Promise<Figures>): Promise<Figures> {
  const rounds: Figures[] = [];
  while (rounds.length < ROUNDS) rounds.push(await measure());
  return Object.fromEntries(
    Object.keys(rounds[0] ?? {}).map((name) => [name, Math.min(...rounds.map((round) => round[name] ?? 0))]),
  );
}

/** How long a start takes, to the first words of all and to those of home's last card. */
async function openedIn({ page, restart }: Phone): Promise<Figures> {
  await restart();
  await page.waitForFunction("performance.getEntriesByName('home').length", null, { polling: 100 });
  const [text = 0, home = 0] = await page.evaluate(() =>
    ["text", "home"].map((name) => performance.getEntriesByName(name)[0]?.startTime ?? 0),
  );
  return { "start to the first text": text, "start to home": home };
}

/** The launch screen stays for two seconds at the least, whatever the app does: what it waits for by itself isn't measured. */
function skipLaunchScreen(leastMs: number): void {
  const { setTimeout: own } = globalThis;
  globalThis.setTimeout = ((run: () => void, ms?: number, ...told: unknown[]) => {
    if (ms !== leastMs) return own(run, ms, ...told);
    globalThis.setTimeout = own;
    return own(run, 0, ...told);
  }) as typeof own;
}

const noteStart = () =>
  new MutationObserver((_, observer) => {
    const text = document.getElementById("root")?.textContent;
    if (text) performance.mark("text");
    if (!text?.includes("晨间打卡")) return;
    performance.mark("home");
    // The observer ends here: what is measured later must not pay for it.
    observer.disconnect();
  }).observe(document, { subtree: true, childList: true });

/** What a tap costs before the next picture can be drawn (handlers, rendering, layout), and when that picture stands. */
async function tap(page: Page, role: "tab" | "button", name: string | RegExp, label: string): Promise<Figures> {
  const place = page.getByRole(role, { name }).first();
  const [work = 0, shown = 0] = await place.evaluate(async (element) => {
    const start = performance.now();
    (element as HTMLElement).click();
    await Promise.resolve();
    document.body.getBoundingClientRect();
    const worked = performance.now() - start;
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    return [worked, performance.now() - start];
  });
  await page.waitForTimeout(500);
  return { [`tap on ${label}: work`]: work, [`tap on ${label}: shown`]: shown };
}

const taps = async (page: Page): Promise<Figures> => ({
  ...(await tap(page, "tab", "设备", "devices")),
  ...(await tap(page, "tab", "Velmo", "Velmo")),
  ...(await tap(page, "tab", "首页", "home")),
  ...(await tap(page, "button", "查看这晚分析", "the report")),
  ...(await tap(page, "tab", "首页", "home")),
});

const typeLetter = async (page: Page): Promise<Figures> => ({
  "key press: work": await draftOf(page).evaluate((field) => {
    const box = field as HTMLTextAreaElement;
    const { set } = Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value") ?? {};
    const start = performance.now();
    set?.call(box, `${box.value}晚`);
    box.dispatchEvent(new Event("input", { bubbles: true }));
    document.body.getBoundingClientRect();
    return performance.now() - start;
  }),
});

async function save(page: Page): Promise<Figures> {
  const opened = await tap(page, "button", /^晨间打卡，/, "the check-in");
  await press(page, "还行");
  await press(page, "23:00 前");
  const start = performance.now();
  await press(page, "完成晨间打卡");
  await page.getByText("昨夜睡得怎样？").waitFor({ state: "hidden" });
  return { ...opened, "save of a check-in": performance.now() - start };
}

async function measureAt(rate: number, phone: Phone): Promise<Figures> {
  const { page, context } = phone;
  const cdp = await context.newCDPSession(page);
  await cdp.send("Emulation.setCPUThrottlingRate", { rate });
  const start = await least(() => openedIn(phone));
  await page.waitForTimeout(5000 * rate);
  const tapped = await least(() => taps(page));
  await page.getByRole("tab", { name: "Velmo" }).click();
  const typed = await least(() => typeLetter(page));
  await page.getByRole("tab", { name: "首页" }).click();
  const saved = await least(() => save(page));
  await cdp.detach();
  return { ...start, ...tapped, ...typed, ...saved };
}

async function measure(phone: Phone): Promise<Figures> {
  const { page } = phone;
  await checkIn(page);
  await page.addInitScript(skipLaunchScreen, LAUNCH_LAYOUT.MIN_DURATION_MS);
  await page.addInitScript(noteStart);
  const figures = await measureAt(1, phone);
  const slowed = Object.entries(await measureAt(SLOWED, phone));
  return { ...figures, ...Object.fromEntries(slowed.map(([name, value]) => [`slowed, ${name}`, value])) };
}

async function openPhone(world: World, number: string): Promise<Phone> {
  const phone = await world.newPhone();
  await acceptLegal(phone.page);
  await logIn(phone.page, number);
  await answerQuestionnaire(phone.page, "小夜");
  await phone.page.waitForTimeout(3000);
  return phone;
}

/** What the cloud has comes down; the rest goes into the phone's own stores. */
async function liveThreeYears({ server }: World, { page, restart }: Phone, number: string): Promise<void> {
  const users = server.store.list<{ id: string; phone?: string }>("user");
  const id = users.find(({ value }) => value.phone === number)?.value.id ?? "";
  const given = Object.entries(inCloud(NIGHTS)).map(([domain, data]): [string, number] => {
    const key = `user:${id}:${domain}`;
    const version = (server.store.get<{ version: number }>("domain", key)?.version ?? 0) + 1;
    server.store.set("domain", key, { domain, version, data });
    return [domain, version];
  });
  const texts = Object.entries(onPhone(id)).map(([key, value]): [string, string] => [key, JSON.stringify(value)]);
  await page.evaluate((pairs) => window.phone.storage.store.multiSet(pairs), texts);
  await restart();
  const isThere = async () => {
    const known = JSON.parse((await page.evaluate(readVersions)) ?? "{}");
    return given.every(([domain, version]) => known[domain] >= version);
  };
  while (!(await isThere())) await page.waitForTimeout(500);
}
const readVersions = () => window.phone.storage.store.getItem("@velmo_sync_versions");

/** A radar tells its readings every second, a ring every minute, and the phone lies there with the app open. */
async function watchHours(): Promise<void> {
  const world = await openWorld({ phoneTime: new Date() });
  const phone = await openPhone(world, "13700137000");
  await liveThreeYears(world, phone, "13700137000");
  const { page, context, restart } = phone;
  await page.evaluate(async ({ adapterId, deviceId }) => {
    const { radar, ring, storage } = window.phone;
    radar.isInReach = ring.isInReach = true;
    await storage.store.multiSet([
      ["lastConnectedAdapterId", adapterId],
      ["lastConnectedMac", deviceId],
    ]);
  }, RADAR);
  await restart();
  await page.waitForFunction(() => window.phone.radar.isLinked());
  await page.evaluate(() => window.phone.ring.link());
  const cdp = await context.newCDPSession(page);
  await cdp.send("Performance.enable", { timeDomain: "threadTicks" });
  const secondsOfWork = async () =>
    (await cdp.send("Performance.getMetrics")).metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0;
  for (let hour = 1; hour <= 4; hour += 1) {
    const before = await secondsOfWork();
    await page.clock.runFor(3_600_000);
    const share = ((await secondsOfWork()) - before) / 36;
    await cdp.send("HeapProfiler.collectGarbage");
    const { usedSize } = await cdp.send("Runtime.getHeapUsage");
    console.log(`Hour ${hour}: ${share.toFixed(2)} % of a core, then ${(usedSize / 2 ** 20).toFixed(1)} MB held.`);
  }
  await world.close();
}

/** Ends the run with an error when a tap takes too long to show. */
function judge(phones: Record<string, Figures>): void {
  const slow = Object.entries(phones).flatMap(([phone, figures]) =>
    Object.entries(figures)
      .filter(([name, ms]) => name.endsWith(": shown") && ms >= TAP_LIMIT_MS)
      .map(([name, ms]) => `${phone}, ${name}: ${ms.toFixed(0)} ms`),
  );
  if (slow.length) process.exitCode = 1;
  const verdict = slow.length
    ? `TOO SLOW, ${TAP_LIMIT_MS} ms or more:`
    : `GOOD: every tap shows in less than ${TAP_LIMIT_MS} ms.`;
  console.log([verdict, ...slow].join("\n  "));
}

async function compare(): Promise<void> {
  const world = await openWorld();
  const young = await openPhone(world, "13800138000");
  const first = await measure(young);
  await young.context.close();
  const old = await openPhone(world, "13900139000");
  await liveThreeYears(world, old, "13900139000");
  const later = await measure(old);
  const rows = Object.entries(first).map(([name, value]) => {
    const then = later[name] ?? 0;
    return [
      name,
      { "new phone, ms": value.toFixed(1), "three years, ms": then.toFixed(1), ratio: (then / value).toFixed(2) },
    ];
  });
  console.table(Object.fromEntries(rows));
  judge({ "new phone": first, "three years": later });
  await world.close();
}

await compare();
await watchHours();
await closeBrowser();
