import type { Page } from "playwright-core";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, answerQuestionnaire, logIn, press } from "./steps";

const sheetOf = (page: Page) => page.getByRole("dialog");

/** Gives every question on the sheet the same answer. */
async function answerAll(page: Page, name: string): Promise<void> {
  const answers = sheetOf(page).getByRole("button", { name, exact: true });
  await answers.first().waitFor();
  for (const answer of await answers.all()) await answer.click();
}

async function join(page: Page): Promise<void> {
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

/** 8 hours in bed, 7 of them asleep: enough to go on with these times. */
async function writeNight(page: Page, night: string): Promise<void> {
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

journey("joins the programme, writes a week of nights and gets the first window", async ({ newPhone }) => {
  const phone = await newPhone();
  const { page } = phone;
  await acceptLegal(page);
  await logIn(page, "13800138000");
  await answerQuestionnaire(page, "小夜");
  await join(page);

  // In the morning the diary opens by itself, and takes the two nights before, too.
  for (const [day, nights] of [
    [3, [timeOf("12:00", 1).toISOString().slice(5, 10), "前晚", "昨晚"]],
    [6, [timeOf("12:00", 4).toISOString().slice(5, 10), "前晚", "昨晚"]],
  ] as const) {
    await phone.wakeAt(timeOf("07:05", day));
    await sheetOf(page).getByText("几点上床").waitFor();
    for (const night of nights) {
      if (!(await sheetOf(page).isVisible())) await page.getByRole("button", { name: "记昨晚" }).first().click();
      await writeNight(page, night);
    }
    if (day === 3) {
      await press(page, "做问卷");
      await answerAll(page, "重");
      await press(page, "下一份");
      await answerAll(page, "偶尔");
      await press(page, "提交");
      await press(page, "好的");
    }
  }
  await page.getByText("今晚最早 23:00 上床，07:00 起床。", { exact: true }).waitFor();
  await press(page, "知道了");
});
