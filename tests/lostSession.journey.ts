import { journey } from "./journey";
import { acceptLegal, answerQuestionnaire, draftOf, leave, logIn, openTab, press, talk, write } from "./steps";

const ANNA = "13800138000";

journey("leaves the way to help above the login, also after a restart", async ({ newPhone, server }) => {
  const { page, restart } = await newPhone();
  await acceptLegal(page);
  await logIn(page, ANNA);
  await press(page, "稍后再说");
  await openTab(page, "Velmo");
  await write(page, "我不想活了");
  await page.getByRole("alert").waitFor();
  server.faults.add({ on: ".*", status: 401, body: { error: "unauthorized" } });
  await page.evaluate("window.phone.appState.set('background'); window.phone.appState.set('active')");
  const help = page.getByRole("dialog", { name: "安全提示" });
  await page.getByLabel("手机号").waitFor();
  await help.waitFor();
  await restart();
  await help.waitFor();
  await press(page, "关闭提示");
  await help.waitFor({ state: "hidden" });
});

journey("keeps what was said, typed and slept when the session ends, and listens no longer", async (world) => {
  const { newPhone, server } = world;
  const { page } = await newPhone();
  await acceptLegal(page);
  await logIn(page, ANNA);
  await answerQuestionnaire(page, "小夜");
  await page.evaluate("window.phone.microphone.answer = 'granted'");
  await page.evaluate("window.phone.night.play([{ minutes: 600, motion: 0.02 }])");
  await page.getByRole("button", { name: /^睡眠监测/ }).click();
  await press(page, "开始睡眠监测");
  for (const name of ["睡眠分期监测", "本机睡眠声音监测"]) await page.getByRole("switch", { name }).click();
  await press(page, "同意并继续");
  await page.getByText("Velmo正在守护你的梦境").waitFor();
  await page.waitForFunction("window.phone.microphone.isOpen()");
  await page.clock.fastForward(40 * 60_000);
  await leave(page, "返回");
  await openTab(page, "Velmo");
  await talk(page, "今天和妈妈吵架了");

  server.faults.add({ on: "POST /ai/.*", status: 401, delayMs: 1500, body: { error: "unauthorized" } });
  await write(page, "其实我知道她是担心我");
  await draftOf(page).fill("我想明天给她");
  await page.getByLabel("手机号").waitFor();
  await page.waitForFunction("!window.phone.microphone.isOpen()");

  server.faults.clear();
  await logIn(page, ANNA);
  await openTab(page, "Velmo");
  await page.getByText("今天和妈妈吵架了", { exact: true }).waitFor();
  await page.getByText("其实我知道她是担心我", { exact: true }).waitFor();
  await page.getByText("我想明天给她", { exact: true }).waitFor();
  await openTab(page, "首页");
  await page.getByRole("button", { name: /^睡眠监测/ }).click();
  await page.getByRole("button", { name: "继续今晚的监测" }).waitFor();
});
