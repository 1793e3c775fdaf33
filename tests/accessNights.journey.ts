/*
 * Gives the simulated ring a week of nights and reads what the app makes of them: the analysis,
 * the report, the history and the advice. bringRing has to come first, since readNights and
 * takeAdvice work with its nights. The experts, the wallet and the sounds are visited from the
 * home screen afterwards. watchSleep closes the walk with a night measured by the phone itself.
 */
import type { Page } from "playwright-core";
import { timeOf } from "./harness";
import { acceptLegal, enterAsGuest, leave, openTab, press } from "./steps";
import { auditedWalk, enlargeTexts, type Walk } from "./walk";

/**
 * Minutes slept, oldest night first. The 452 comes back in readNights as 7小时32分, since 7 x 60 + 32
 * = 452, so a change here has to be made there too.
 */
const SLEPT = [430, 365, 452, 388, 410, 300, 440];

async function bringRing({ page, look }: Walk): Promise<void> {
  // The days run from 1 - 7 = -6 for the first entry to 7 - 7 = 0 for the last, so the week ends
  // today. Times become plain numbers because the list goes into the page as JSON.
  const nights = SLEPT.map((minutes, index) => [timeOf("06:40", index + 1 - SLEPT.length).getTime(), minutes]);
  await page.evaluate(`Object.assign(window.phone.ring, { isInReach: true, answerMs: 30 });
    for (const night of ${JSON.stringify(nights)}) window.phone.ring.sleep(...night)`);
  await openTab(page, "设备");
  await page.getByRole("button", { name: "添加设备" }).last().click();
  await page.getByText("床边设备").waitFor();
  await look("kinds of devices");
  await press(page, "Velmo智能戒指");
  await page.getByText("Velmo Ring").click();
  // The consent's switch has to be on before 同意并继续 is pressed, and only then does the ring get
  // ready.
  await page.getByRole("switch").click();
  await press(page, "同意并继续");
  await page.getByText("已就绪").waitFor();
  for (const tab of ["趋势", "睡眠", "运动", "设置", "概览"]) {
    await page.getByRole("tab", { name: tab, exact: true }).click();
    await look(`ring: ${tab}`);
  }
  await leave(page, "返回");
  await look("a device");
  await openTab(page, "首页");
}

async function readNights({ page, look, visit }: Walk): Promise<void> {
  await page.getByRole("button", { name: "查看这晚分析" }).waitFor();
  await look("home with a week of nights");
  await visit("查看这晚分析", "这晚的睡眠");
  await visit("查看完整睡眠报告", "睡眠报告");
  await visit("历史", "睡眠历史");
  // Searched for in the dialog, because the home screen beneath may tell lengths of sleep too.
  await page.getByRole("dialog").getByText("7小时32分").first().click();
  await look("a past night");
  await press(page, "返回");
  await leave(page, "返回");
}

async function takeAdvice({ page, look, visit }: Walk): Promise<void> {
  await openTab(page, "首页");
  await visit("查看详细建议", "怎么做");
  await press(page, "为什么是这条建议");
  await visit("科学依据与适用边界");
  // Joining creates the trial that is found below as 进行中 among 我的尝试.
  await press(page, "加入 7 次尝试");
  await press(page, "好");
  await visit("我的尝试", "我的尝试");
  await page.getByRole("button", { name: /进行中/ }).click();
  await look("a trial");
  await page.getByRole("dialog").getByRole("button", { name: "返回" }).click();
  // Waits until the list of trials is back. Otherwise the next 返回 could still hit the page that is
  // just closing. The two that follow leave the list and then the advice.
  await page.getByRole("button", { name: /进行中/ }).waitFor();
  await leave(page, "返回");
  await leave(page, "返回");
}

/** Opens a page from the home screen by a button whose name begins so. */
async function open(page: Page, button: string): Promise<void> {
  // The text becomes part of a regular expression as it is, so it must hold no characters with a
  // meaning there, such as brackets or dots. Matching only the beginning lets the rest of the name
  // change, as a count in it may.
  await page.getByRole("button", { name: new RegExp(`^${button}`) }).click();
  await page.getByRole("dialog").getByRole("heading").first().waitFor();
}

async function askExpert({ page, look }: Walk): Promise<void> {
  await open(page, "专家咨询");
  await page.getByLabel("咨询问题").waitFor();
  await look("experts");
  await press(page, "林越详情");
  await page.getByText("服务方式").waitFor();
  await look("an expert");
  // The expert lies above the list, and both can be closed by 关闭: the last one belongs to the
  // window on top.
  await page.getByRole("dialog").getByRole("button", { name: "关闭" }).last().click();
  // Only when the expert is gone does 关闭 mean the list alone.
  await page.getByText("服务方式").waitFor({ state: "hidden" });
  await leave(page, "关闭");
}

async function seeWallet({ page, look, visit }: Walk): Promise<void> {
  await open(page, "打开消息通知");
  await look("inbox");
  await leave(page, "返回");
  await open(page, "睡眠能量");
  await look("wallet with tasks");
  await visit("成就");
  await visit("记录");
  await leave(page, "返回");
  await press(page, "打开个人设置");
  // Opened from the settings, hence two ways out: 返回 to the settings, then 关闭 for the settings
  // themselves.
  await visit("提醒与通知", "提醒与通知");
  await leave(page, "返回");
  await leave(page, "关闭");
}

async function hearSounds({ page, look, visit }: Walk): Promise<void> {
  await open(page, "助眠白噪音");
  await visit("深层雨夜");
  // Stopped before leaving, so that the rain doesn't play on under the next sound.
  await press(page, "停止播放");
  await leave(page, "返回");
  await open(page, "播放睡前音频");
  await page.getByRole("button", { name: /^屋檐细雨/ }).click();
  await look("sleep wave");
  await leave(page, "返回");
}

/** The phone beside the pillow, through a short night. */
async function watchSleep({ page, look, visit }: Walk): Promise<void> {
  await open(page, "睡眠监测");
  await look("monitor");
  await visit("开始睡眠监测", "开始睡眠监测");
  // The monitoring starts only after this consent, which the button for ending it then proves.
  await page.getByRole("switch", { name: "睡眠分期监测" }).click();
  await press(page, "同意并继续");
  await page.getByRole("button", { name: "结束监测，查看报告" }).waitFor();
  await look("monitor at night");
  // Thirty still minutes and thirty with more movement make the hour that the clock runs through
  // below. Change both together.
  await page.evaluate("window.phone.night.play([{ minutes: 30, motion: 0.01 }, { minutes: 30, motion: 0.12 }])");
  await page.clock.runFor("01:00:00");
  await visit("结束监测，查看报告");
  // The first button only asks whether the night is over. This one confirms it and opens the
  // report.
  await visit("不睡了，看报告");
}

auditedWalk(
  "tells a week of nights and what follows from them",
  async (walk) => {
    const { page } = walk;
    await acceptLegal(page);
    await enterAsGuest(page);
    if (walk.hasLargeTexts) await enlargeTexts(page);
    await press(page, "稍后再说");
    await bringRing(walk);
    await readNights(walk);
    await takeAdvice(walk);
    await askExpert(walk);
    await seeWallet(walk);
    await hearSounds(walk);
    await watchSleep(walk);
  },
  { isLong: true },
);
