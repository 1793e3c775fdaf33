import type { Page } from "playwright-core";
import { CODE } from "./harness";

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

export const press = (page: Page, name: string) => button(page, name).click();

export const agree = (page: Page) => page.getByRole("checkbox").click();

/** The screen or sheet on top goes away by its own button. What is pressed while it still slides out may be lost. */
export async function leave(page: Page, name: string): Promise<void> {
  // While it rises, the dialog is still the one below, which may have the same way out.
  const top = page.locator("[aria-modal=true]:not([role=alertdialog])").last().and(page.getByRole("dialog"));
  const wayOut = top.getByRole("button", { name, exact: true });
  const drawn = await wayOut.elementHandle();
  await wayOut.click();
  await drawn?.waitForElementState("hidden");
}

export async function acceptLegal(page: Page): Promise<void> {
  await agree(page);
  await press(page, "同意并继续");
  // The login has a box of its own: this one must be gone.
  await button(page, "同意并继续").waitFor({ state: "hidden" });
}

export async function enterAsGuest(page: Page): Promise<void> {
  await agree(page);
  await press(page, "暂不登录，先体验");
}

export async function logIn(page: Page, phone: string): Promise<void> {
  await agree(page);
  await enterNumber(page, phone);
}

/** Logs in where the box for the terms is ticked already. */
export async function enterNumber(page: Page, phone: string): Promise<void> {
  await page.getByLabel("手机号").fill(phone);
  await press(page, "获取验证码");
  await press(page, "好");
  await page.getByLabel("验证码", { exact: true }).fill(CODE);
  await press(page, "登录 / 注册");
}

export async function answerQuestionnaire(page: Page, nickname: string): Promise<void> {
  await page.getByLabel("昵称").fill(nickname);
  for (const way of ["下一步", "下一步"]) await press(page, way);
  await page.getByRole("radio", { name: "醒得太早" }).click();
  for (const way of ["完成", "好的"]) await press(page, way);
}

export const openTab = (page: Page, name: string) => page.getByRole("tab", { name }).click();

export const draftOf = (page: Page) => page.getByLabel("给Velmo的消息");

/** Says something to Velmo in writing. */
export async function write(page: Page, text: string): Promise<void> {
  await draftOf(page).fill(text);
  await press(page, "发送");
}

/** Writes to Velmo and waits for the answer. */
export async function talk(page: Page, text: string): Promise<void> {
  const answers = page.getByRole("button", { name: /^(停止)?朗读$/ });
  const known = await answers.count();
  await write(page, text);
  await answers.nth(known).waitFor();
}

/** Does the morning check-in. */
export async function checkIn(page: Page, { mood = "很好", bedtime = "23:00 前" } = {}): Promise<void> {
  await openTab(page, "首页");
  await page.getByRole("button", { name: /^晨间打卡，/ }).click();
  const sheet = page.getByRole("dialog");
  await sheet.getByRole("button", { name: mood }).click();
  await sheet.getByRole("button", { name: bedtime }).click();
  await press(page, "完成晨间打卡");
  await page.getByText("已点亮一格").waitFor();
  // After a second check-in the line of the first may still stand.
  await page.getByText("昨夜睡得怎样？").waitFor({ state: "hidden" });
}

/** Lets nights, talks and memories go into the user's account. */
export async function allowCloudSync(page: Page): Promise<void> {
  await press(page, "打开个人设置");
  await press(page, "隐私与安全");
  await press(page, "数据授权");
  await page.getByRole("switch", { name: "健康数据、对话与记忆云端同步" }).click();
  await press(page, "保存");
  await leave(page, "返回");
  await leave(page, "关闭");
}

export const sheetOf = (page: Page) => page.getByRole("dialog");

/** Gives every question on the sheet the same answer. */
export async function answerAll(page: Page, name: string): Promise<void> {
  const answers = sheetOf(page).getByRole("button", { name, exact: true });
  await answers.first().waitFor();
  for (const answer of await answers.all()) await answer.click();
}

export async function joinProgramme(page: Page): Promise<void> {
  await press(page, "了解一下");
  for (let screen = 0; screen < 4; screen++) await press(page, "下一步");
  await press(page, "满了");
  await press(page, "3 晚以上");
  await press(page, "3 个月以上");
  await press(page, "下一步");
  await answerAll(page, "否");
  await press(page, "下一步");
  await sheetOf(page).getByRole("checkbox").first().waitFor();
  for (const consent of await sheetOf(page).getByRole("checkbox").all()) await consent.click();
  await press(page, "下一步");
  await press(page, "下一步");
  await press(page, "开始第一周");
  await page.getByText("第 1 周 · 第 1 天", { exact: true }).waitFor();
  await sheetOf(page).waitFor({ state: "hidden" });
}

/** Writes a night into the diary: 8 hours in bed, 7 of them asleep. */
export async function writeNight(page: Page, night: string): Promise<void> {
  const sheet = sheetOf(page);
  await sheet.getByRole("button", { name: night, exact: true }).click();
  for (const time of ["23:00", "07:00"]) {
    const offered = sheet.getByRole("button", { name: `未填，就是 ${time}` });
    if (await offered.isVisible()) await offered.click();
  }
  await answerAll(page, "15–30 分钟");
  await press(page, "有点");
  await press(page, "记好了");
  await sheet.waitFor({ state: "hidden" });
}

/** Goes from the ritual's first page to its seed, which goes to the garden to be sown. */
export async function winSeed(page: Page): Promise<void> {
  for (const way of ["进入今夜", "软，有点累、想靠", "跳过粉碎室，直接留下感受"]) await press(page, way);
  await page.getByRole("button", { name: /^明天的会/ }).click();
  for (const way of ["生成今夜态", "去抽今晚的签", "进入这一幕"]) await press(page, way);
  const act = sheetOf(page).last();
  const taken = act.getByRole("button", { name: /^选好了/ });
  await taken.waitFor();
  await act.getByRole("button").nth(1).click();
  await taken.click();
  await act.getByRole("button").last().click();
  await act.getByRole("button", { name: /^按住/ }).dispatchEvent("click");
  for (const way of ["完成", "去花园播种"]) await press(page, way);
}

/** A ring in reach becomes the user's, and stands open. */
export async function linkRing(page: Page): Promise<void> {
  await openTab(page, "设备");
  await page.getByRole("button", { name: "添加设备" }).last().click();
  await page.getByRole("button", { name: "Velmo智能戒指" }).click();
  await page.getByText("Velmo Ring").click();
  await page.getByRole("switch").click();
  await press(page, "同意并继续");
  await page.getByText("已就绪").waitFor();
}
