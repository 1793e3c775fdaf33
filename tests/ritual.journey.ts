import type { Page } from "playwright-core";
import { expect } from "vitest";
import { SIZES, timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, answerQuestionnaire, enterAsGuest, leave, press } from "./steps";

async function openRitual(page: Page, standing: string): Promise<void> {
  await press(page, "展开Velmo的趣味玩法");
  await press(page, `入夜仪式，${standing}`);
}

const NEW = "收一收今天，再挑一件小事";
const inAct = (page: Page) => page.getByRole("dialog").last();

/** Takes the act's first card. */
async function takeCard(page: Page): Promise<void> {
  const taken = inAct(page).getByRole("button", { name: /^选好了/ });
  await taken.waitFor();
  await inAct(page).getByRole("button").nth(1).click();
  await taken.click();
}

/** Goes from the mood to the line that the user leaves. */
async function leaveLine(page: Page, line: string): Promise<void> {
  await press(page, "软，有点累、想靠");
  await press(page, "跳过粉碎室，直接留下感受");
  await page.getByLabel("自己写一句").fill(line);
  await press(page, "生成今夜态");
}

journey("brings somebody from the day to one seed, over midnight and the end of the app", async ({ newPhone }) => {
  const { page, wakeAt, setOffline, restart } = await newPhone(SIZES.small);
  await acceptLegal(page);
  await enterAsGuest(page);
  await answerQuestionnaire(page, "小夜");
  await wakeAt(timeOf("23:55"));
  await setOffline(true);
  await openRitual(page, NEW);
  await press(page, "进入今夜");
  await leaveLine(page, "今天有点累");
  await page.getByRole("img", { name: /^今夜态：细雨入夜，/ }).waitFor();
  await press(page, "去抽今晚的签");
  await press(page, "进入这一幕");

  // The card slides under a finger, and who lets go too early has done nothing.
  await takeCard(page);
  const card = page.getByText(/^按住拖向/);
  await card.hover();
  await page.mouse.down();
  await page.mouse.move(180, 280, { steps: 5 });
  await page.mouse.up();
  const stamp = inAct(page).getByRole("button", { name: /^按住/ });
  await stamp.hover();
  await page.mouse.down();
  await page.waitForTimeout(900);
  await page.mouse.up();
  await page.waitForTimeout(1500);
  // The app ends before it was held long enough, however slowly that goes.
  await page.clock.pauseAt(timeOf("23:59"));
  await stamp.hover();
  await page.mouse.down();

  await wakeAt(timeOf("00:10", 1));
  await page.clock.resume();
  await page.mouse.up();
  await openRitual(page, "进行中");
  await page.getByRole("button", { name: /^继续/ }).click();
  await takeCard(page);
  await inAct(page).getByRole("button").last().click();
  // A screen reader activates the stamp, and can't hold it.
  await stamp.dispatchEvent("click");
  await inAct(page).getByText("种子 +1 · SE +2 · 抽屉共 1 颗").waitFor();
  // Its last view is left by the cross, or by the end of the app: the act is done all the same.
  await restart();
  await openRitual(page, "进行中");
  await page.getByText("种子已入抽屉").waitFor();

  await wakeAt(timeOf("21:00", 1));
  await openRitual(page, NEW);
  await page.getByRole("button", { name: "进入今夜" }).waitFor();
});

journey("lets no line go further in which one of the ears hears danger", async ({ newPhone, server }) => {
  const { page } = await newPhone();
  await acceptLegal(page);
  await enterAsGuest(page);
  await answerQuestionnaire(page, "小夜");
  await openRitual(page, NEW);
  await press(page, "进入今夜");
  await leaveLine(page, "每天都这样熬，真的撑不下去，不想活了");
  const closeCard = () => press(page, "关闭提示");
  await closeCard();
  expect(server.faults.log.filter(({ path }) => path === "/ai/tonight-portrait")).toEqual([]);

  // The next lines are dangerous in a way that only the server's model understands.
  const line = page.getByLabel("自己写一句");
  expect(await line.inputValue()).toBe("");
  server.faults.add({ on: "POST /ai/companion-style-route", body: { text: '{"redFlag": true}' } });
  await line.fill("灯都关了就好了");
  await press(page, "生成今夜态");
  await closeCard();
  expect(await line.inputValue()).toBe("");
  await page.getByRole("button", { name: /^明天的会/ }).click();
  await press(page, "生成今夜态");
  await press(page, "去抽今晚的签");
  await press(page, "进入这一幕");
  await inAct(page).getByRole("button", { name: /^其它/ }).click();
  // What a guest seals stays on his phone, and is heard there alone.
  await inAct(page).getByRole("textbox").fill("不想活了");
  await inAct(page)
    .getByRole("button", { name: /^选好了/ })
    .click();
  await closeCard();
  await inAct(page).getByRole("button", { name: /^其它/ }).waitFor();
  await leave(page, "关闭");
});
