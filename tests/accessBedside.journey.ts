/*
 * Takes a logged-in user through joining the sleep programme, a day and a night with it, and then
 * to the bed, pillow, radar and band. The functions share one page and run in a fixed order: the
 * programme has to be joined before it can be followed, and followProgramme comes back to 首页 after
 * the night. Each device is reached through chooseDevice, after its simulator on window.phone or
 * the test server has been prepared where it needs that. What a device shows in tabs is walked by
 * seeTabsOf.
 */
import type { Page } from "playwright-core";
import { timeOf } from "./harness";
import { acceptLegal, answerQuestionnaire, leave, logIn, openTab, press } from "./steps";
import { auditedWalk, enlargeTexts, type Walk } from "./walk";

/**
 * Logs in and also goes to the server with the radar's report, so both have to stay the same
 * number.
 */
const ANNA = "13800138000";
const RADAR = "246F28ABC618";
const sheetOf = (page: Page) => page.getByRole("dialog");

/** Gives every question on the sheet the same answer. */
async function answerAll(page: Page, role: "button" | "checkbox", name?: string): Promise<void> {
  // Without a name every element of the role matches, which is how all the checkboxes are ticked.
  const answers = sheetOf(page).getByRole(role, { name, exact: true });
  await answers.first().waitFor();
  // all() doesn't wait, hence the wait for the first answer above. It also finds each answer again
  // by its position, so a click must not change which elements match.
  for (const answer of await answers.all()) await answer.click();
}

async function joinProgramme({ page, look, visit }: Walk): Promise<void> {
  await visit("了解一下", "这是什么");
  // Four screens of explanation come before the first question. Another screen in the app needs
  // another round here.
  for (let screen = 0; screen < 4; screen++) await press(page, "下一步");
  await look("who may join");
  for (const answer of ["满了", "3 晚以上", "3 个月以上"]) await press(page, answer);
  await visit("下一步", "安全确认");
  // One 否 for each safety question: a single other answer would be another way through the
  // programme.
  await answerAll(page, "button", "否");
  await visit("下一步", "开始前确认");
  await answerAll(page, "checkbox");
  await visit("下一步", "定一个起床时间");
  await visit("下一步", "夜里用哪些设备");
  await press(page, "开始第一周");
  // The home screen lies under the sheet, so it is looked at only after the sheet has gone.
  await sheetOf(page).waitFor({ state: "hidden" });
  await look("home with the programme");
}

async function followProgramme({ page, look, visit, wakeAt }: Walk): Promise<void> {
  await page.getByRole("button", { name: "记昨晚" }).first().click();
  await page.getByText("几点上床").waitFor();
  await page.getByRole("button", { name: "更多（选填）" }).click();
  await look("diary");
  await leave(page, "关闭");
  // Leaving closes the plan's sheet as well, so each entry starts again from 计划管理.
  for (const [button, heading] of [
    ["本周短课", "短课草稿预览"],
    ["计划回顾", "计划回顾"],
    ["重读全文", "这是什么"],
  ] as const) {
    await visit("计划管理", "计划管理");
    await visit(button, heading);
    await leave(page, "关闭");
  }

  // Moves the walk to 02:40, when home turns into its night screen. The button for leaving that
  // screen proves the change before anything is looked at.
  await wakeAt(timeOf("02:40", 1));
  await page.getByRole("button", { name: "离开夜间模式" }).waitFor();
  await look("awake at night");
  await press(page, "和Velmo说说");
  await page.getByRole("button", { name: "还在床上" }).click();
  await look("chat at night");
  await openTab(page, "首页");
}

async function chooseDevice(page: Page, kind: string): Promise<void> {
  await openTab(page, "设备");
  // Turns a wait that runs out after five seconds into false instead of a failure, so the loop
  // below can tap again.
  const isOffered = () =>
    page
      .getByRole("button", { name: kind, exact: true })
      .waitFor({ timeout: 5000 })
      .then(
        () => true,
        () => false,
      );
  // A dialog that comes just then takes the tap: he taps once more.
  do await page.getByRole("button", { name: "添加设备" }).last().click();
  while (!(await isOffered()));
  await press(page, kind);
}

async function seeTabsOf({ page, look }: Walk, device: string): Promise<void> {
  // Takes the tabs that stand there at this moment and doesn't wait for them, so the device's page
  // has to be open already.
  for (const tab of await sheetOf(page).getByRole("tab").all()) {
    await tab.click();
    await look(`${device}: ${await tab.innerText()}`);
  }
}

async function lieOnBed(walk: Walk): Promise<void> {
  const { page, look } = walk;
  await chooseDevice(page, "Velmo智能床垫");
  await page.getByPlaceholder("填写或粘贴设备 SN").fill("SNDEMO0001");
  await look("bed to be bound");
  await press(page, "绑定到当前账号");
  await page.getByRole("switch", { name: "设备健康数据（本机）" }).click();
  await leave(page, "同意并继续");
  await seeTabsOf(walk, "bed");
  await leave(page, "返回");
}

async function lieOnPillow({ page, look }: Walk): Promise<void> {
  // Prepared before the device is chosen, so the pillow is in reach and lain on when the app looks
  // for it. The code goes as text because window.phone exists only in the page.
  await page.evaluate(
    "Object.assign(window.phone.pillow, { isInReach: true, isLainOn: true, answerMs: 20, burstMs: 5 }); window.phone.pillow.sleep()",
  );
  await chooseDevice(page, "Velmo止鼾枕");
  await page.getByText("SNORE").first().click();
  await page.getByText("实时监测").waitFor();
  await look("snore pillow");
  await leave(page, "返回");
}

/** Reads the radar's report from its maker's cloud. */
async function readRadarReport({ page, look, visit, server }: Walk): Promise<void> {
  // The report is stored for this MAC and this phone number, the very ones that are typed in and
  // logged in with. With either changed, the report would belong to another radar or user.
  const body = JSON.stringify({ mac: RADAR, phone: ANNA });
  await fetch(`${server.url}/_control/radar`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body,
  });
  // With no radar installed, the walk binds one by typing its MAC. lieBeforeRadar switches it on
  // again for the way by direct connection.
  await page.evaluate("window.phone.radar.isInstalled = false");
  await chooseDevice(page, "Velmo生物雷达");
  await press(page, "我知道 MAC，手动输入");
  await page.getByPlaceholder(/^粘贴 MAC/).fill(RADAR);
  await look("radar to be bound");
  await press(page, "绑定雷达");
  await visit("查看睡眠报告", "总览");
  await visit("周", "总览");
  // Two steps back: first out of the report, then out of the radar's page.
  await leave(page, "返回");
  await leave(page, "返回");
}

async function lieBeforeRadar(walk: Walk): Promise<void> {
  const { page, visit } = walk;
  await page.evaluate("Object.assign(window.phone.radar, { isInstalled: true, isInReach: true })");
  await chooseDevice(page, "Velmo生物雷达");
  await page.getByRole("button", { name: /^连接 Velmo生物雷达/ }).click();
  await page.getByText("实时波形").waitFor();
  // Lets 25 seconds of the page's clock pass without waiting for them, so the night's summary has
  // a stretch of measuring behind it.
  await page.clock.runFor("00:00:25");
  await visit("查看当夜小结", "总览");
  await leave(page, "返回");
  await seeTabsOf(walk, "radar");
  await leave(page, "返回");
}

async function measureHealth(walk: Walk): Promise<void> {
  const { page, look } = walk;
  await page.evaluate("Object.assign(window.phone.band, { isInReach: true, answerMs: 30 }); window.phone.band.sleep()");
  await chooseDevice(page, "Velmo智能手环");
  await page.getByRole("button", { name: "连接 Velmo Band" }).click();
  await page.getByText("心电图 ECG").waitFor();
  await seeTabsOf(walk, "band");
  await page.getByRole("button", { name: /^即时测量/ }).click();
  await look("what can be measured");
}

auditedWalk(
  "leads through the programme and to the devices by the bed",
  async (walk) => {
    const { page } = walk;
    await acceptLegal(page);
    await logIn(page, ANNA);
    if (walk.hasLargeTexts) await enlargeTexts(page);
    await answerQuestionnaire(page, "小夜");
    await joinProgramme(walk);
    await followProgramme(walk);
    await lieOnBed(walk);
    await lieOnPillow(walk);
    await readRadarReport(walk);
    await lieBeforeRadar(walk);
    await measureHealth(walk);
  },
  { isLong: true },
);
