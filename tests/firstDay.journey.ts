/*
 * Follows one guest from the legal notice through the first evening into the next morning. The
 * evening leaves a message, a meditation cut short and a rain sound that plays on. The app is then
 * started anew at 07:20, and the message must still stand in the conversation.
 */
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, answerQuestionnaire, checkIn, enterAsGuest, openTab, press, talk, write } from "./steps";

journey("leads from the installation to sleep, and remembers the evening in the morning", async (world) => {
  const { page, wakeAt } = await world.newPhone();
  // Set before enterAsGuest sends its request, so that the steps after it have to wait out a slow
  // answer.
  world.server.faults.add({ on: "POST /auth/guest", delayMs: 2000 });
  await page.getByRole("link", { name: "《隐私政策》" }).click();
  await press(page, "返回");
  await acceptLegal(page);
  await enterAsGuest(page);
  await answerQuestionnaire(page, "小夜");

  await openTab(page, "Velmo");
  world.server.aiTexts.push("先把今天放在门外，我陪你坐一会儿。");
  await write(page, "今天好累，躺下脑子停不下来");
  await page.getByText("先把今天放在门外，我陪你坐一会儿。").waitFor();

  await press(page, "打开创意工具箱");
  await press(page, "冥想引导");
  await press(page, "3 分钟");
  await press(page, "开始呼吸");
  await page.getByRole("dialog", { name: "冥想引导" }).waitFor();
  // Passes 100 seconds of the chosen 180 at once, so the meditation is still running when it is
  // ended by hand.
  await page.clock.fastForward(100_000);
  await press(page, "结束冥想");
  await talk(page, "放雨声");
  await page.getByRole("button", { name: "暂停夏雨" }).waitFor();
  await talk(page, "我要睡了，晚安");
  await page.getByText("晚安。「夏雨」继续放着，60 分钟后自己停").waitFor();

  await wakeAt(timeOf("07:20", 1));
  await checkIn(page);
  await openTab(page, "Velmo");
  await page.getByText("今天好累，躺下脑子停不下来").waitFor();
  await write(page, "昨晚怎么样");
  await page.getByText("昨夜 · 你的打卡").waitFor();
});
