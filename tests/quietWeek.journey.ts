import { expect } from "vitest";
import { timeOf } from "./harness";
import { journey } from "./journey";
import {
  acceptLegal,
  allowCloudSync,
  answerQuestionnaire,
  draftOf,
  joinProgramme,
  logIn,
  press,
  sheetOf,
  writeNight,
} from "./steps";

const MIN = "13700137000";

journey("is quiet company at night for somebody without a device, and tells each night alike", async ({ newPhone }) => {
  const { page, wakeAt, setOffline } = await newPhone();
  await acceptLegal(page);
  await logIn(page, MIN);
  await answerQuestionnaire(page, "李敏");
  await allowCloudSync(page);
  await joinProgramme(page);

  await wakeAt(timeOf("03:10", 1));
  await press(page, "我起来了");
  await page.getByText("困了再回去", { exact: true }).waitFor();
  await press(page, "和Velmo说说");
  await page.getByText(/不用看时间。$/).waitFor();
  // While the sheet goes, the night's page still takes the keyboard.
  await sheetOf(page).waitFor({ state: "hidden" });
  const say = async (text: string) => {
    await draftOf(page).fill(text);
    await draftOf(page).press("Enter");
  };
  await say("一直在想明天的汇报");
  await press(page, "记下来，白天再想");
  await say("放雨声");
  await page.getByText(/^好，帮你放上/).waitFor();
  expect(await page.evaluate("window.phone.audio.sounding().length")).toBe(1);
  // The screen stays dark, and nobody speaks in the bedroom.
  await say("我为什么每天三点醒，帮我分析一下");
  await expect.poll(() => page.getByText("…", { exact: true }).count()).toBe(0);
  await page.getByRole("button", { name: "放一段呼吸引导" }).waitFor();
  expect(await page.evaluate("window.phone.voice.isSpeaking()")).toBe(false);

  // Without a network in the morning: what she writes is there all the same, and later everywhere.
  await setOffline(true);
  await wakeAt(timeOf("07:05", 1));
  await sheetOf(page).getByText("几点上床").waitFor();
  await writeNight(page, "昨晚");
  await page.getByText(/条记录等联网后同步$/).waitFor();
  await press(page, "看看");
  await page.getByText("· 一直在想明天的汇报").waitFor();
  await page.getByText("总睡 7小时", { exact: true }).waitFor();
  await setOffline(false);
  await wakeAt(timeOf("19:00", 1));

  const next = await newPhone();
  await next.wakeAt(timeOf("20:00", 1));
  await acceptLegal(next.page);
  await logIn(next.page, MIN);
  await next.page.getByText("23:00 上床，07:00 起床").waitFor();
  await press(next.page, "查看这晚分析");
  await next.page.getByText("7小时", { exact: true }).first().waitFor();
});
