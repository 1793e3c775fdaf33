import { expect } from "vitest";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, answerAll, answerQuestionnaire, joinProgramme, logIn, press, sheetOf, writeNight } from "./steps";

const dateOf = (day: number) => timeOf("12:00", day).toISOString().slice(5, 10);

journey("joins the programme, sleeps by its windows, and is let go after six weeks", async ({ newPhone }) => {
  const { page, wakeAt } = await newPhone();
  /** In the morning the diary opens by itself, and takes the two nights before, too. */
  async function writeNights(day: number) {
    await wakeAt(timeOf("07:05", day));
    await sheetOf(page).getByText("几点上床").waitFor();
    for (const night of [dateOf(day - 2), "前晚", "昨晚"]) {
      // What is pressed just as a dialog comes doesn't count, and after his first night he is told where it is kept.
      while (!(await sheetOf(page).isVisible())) {
        await page.getByRole("button", { name: "记昨晚" }).first().click();
        await sheetOf(page)
          .waitFor({ timeout: 10_000 })
          .catch(() => undefined);
      }
      await writeNight(page, night);
    }
  }
  const answerBoth = async (isi: string, ess: string, next: string) => {
    await answerAll(page, isi);
    await press(page, next);
    await sheetOf(page).getByText("白天嗜睡", { exact: true }).waitFor();
    await answerAll(page, ess);
    await press(page, "提交");
  };
  await acceptLegal(page);
  await logIn(page, "13800138000");
  await answerQuestionnaire(page, "小夜");
  await joinProgramme(page);

  await writeNights(3);
  await press(page, "做问卷");
  await answerBoth("重", "偶尔", "下一份");
  await press(page, "好的");
  await writeNights(6);
  await page.getByText("今晚最早 23:00 上床，07:00 起床。", { exact: true }).waitFor();
  await page.getByText(/^你平均睡着约 7 小时，在床 8 小时，/).waitFor();
  await press(page, "知道了");

  // What the first week was like says nothing of the second.
  await wakeAt(timeOf("07:40", 13));
  await page.getByText(/^在床 8 小时，起床 07:00，所以最早 23:00 上床。/).waitFor();

  await wakeAt(timeOf("07:40", 41));
  await page.getByText("六周完成，进入维持", { exact: true }).waitFor();
  // One question a morning, and no window any more.
  await page.getByRole("button", { name: "记昨晚" }).first().waitFor();
  expect(await page.getByRole("button", { name: "晨间打卡", exact: true }).count()).toBe(0);
  expect(await page.getByRole("button", { name: "知道了" }).count()).toBe(0);
  await press(page, "做最后一次问卷");
  await answerBoth("轻", "偶尔", "提交");
  await page.getByText("和入组时相比，失眠问卷从 21 分变成 7 分。六周辛苦了，接下来进入维持。").waitFor();
  await press(page, "好的");
  await press(page, "计划管理");
  await page.getByText(/^六周完成 · /).waitFor();
  await page.getByRole("button", { name: "从基线周重新开始" }).waitFor();
});
