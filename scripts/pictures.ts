import { mkdir, writeFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { closeBrowser, openWorld, timeOf } from "../tests/harness";
import { acceptLegal, answerQuestionnaire, enterAsGuest, linkRing, openTab, press, write } from "../tests/steps";

/** The pictures at the top of the README, from the last `npm run build:web`: an evening, its night and the morning after. */
const FOLDER = "docs";
/** How finely the screen is drawn: the pictures are twice as wide as the README shows them. */
const SHARPNESS = 520 / 390;
const SLEPT = [430, 365, 452, 388, 410, 396, 440];

/** The screen as a phone with round corners shows it. */
async function take(page: Page, name: string): Promise<void> {
  // A screen that has just come slides and fades.
  await page.waitForTimeout(3000);
  await page.addStyleTag({
    content: "html, body { background: none !important } body { clip-path: inset(0 round 36px) }",
  });
  const cdp = await page.context().newCDPSession(page);
  const screen = { ...page.viewportSize()!, deviceScaleFactor: SHARPNESS, mobile: false };
  await cdp.send("Emulation.setDeviceMetricsOverride", screen);
  await cdp.send("Emulation.setDefaultBackgroundColorOverride", { color: { r: 0, g: 0, b: 0, a: 0 } });
  await page.waitForTimeout(500);
  const { data } = await cdp.send("Page.captureScreenshot", { format: "webp", quality: 90 });
  await writeFile(`${FOLDER}/${name}.webp`, data, "base64");
  await cdp.detach();
}

await mkdir(FOLDER, { recursive: true });
const world = await openWorld({ phoneTime: timeOf("21:30") });
const { page, wakeAt } = await world.newPhone();
await acceptLegal(page);
await enterAsGuest(page);
await answerQuestionnaire(page, "小夜");

const nights = SLEPT.map((minutes, index) => [timeOf("06:40", index + 1 - SLEPT.length).getTime(), minutes]);
await page.evaluate(`window.phone.ring.isInReach = true;
  for (const night of ${JSON.stringify(nights)}) window.phone.ring.sleep(...night)`);
await linkRing(page);
await wakeAt(timeOf("21:40"));
await page.getByRole("button", { name: "关闭邀请" }).click();
// The small Velmo comes, and may have something to say that hides what is behind it.
await page.waitForTimeout(6000);
await page.clock.runFor("00:10");
await take(page, "evening");

await openTab(page, "Velmo");
await write(page, "派遣梦境替身");
await page.getByPlaceholder(/^比如：替我/).fill("去外婆家的院子里坐一会儿");
await press(page, "让Velmo替我入梦");
await page.getByText("Velmo已替你入梦").first().waitFor();
await wakeAt(timeOf("23:10"));
await page.getByRole("button", { name: /^睡眠监测/ }).click();
await press(page, "开始睡眠监测");
await page.getByRole("switch", { name: "睡眠分期监测" }).click();
await press(page, "同意并继续");
await page.getByText("Velmo正在守护你的梦境").waitFor();
// The phone lies beside a calm sleeper.
await page.evaluate("window.phone.night.play([{ minutes: 600, motion: 0.001 }])");
await page.clock.runFor("03:30:00");
await take(page, "night");

await wakeAt(timeOf("07:40", 1));
await openTab(page, "Velmo");
await page.getByText("Velmo回来了", { exact: true }).waitFor();
await press(page, "轻轻拆开");
await take(page, "morning");

await world.close();
await closeBrowser();
