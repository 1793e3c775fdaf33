import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, answerAll, answerQuestionnaire, joinProgramme, logIn, press, sheetOf, writeNight } from "./steps";

journey("joins the programme, writes a week of nights and gets the first window", async ({ newPhone }) => {
  const phone = await newPhone();
  const { page } = phone;
  await acceptLegal(page);
  await logIn(page, "13800138000");
  await answerQuestionnaire(page, "小夜");
  await joinProgramme(page);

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
