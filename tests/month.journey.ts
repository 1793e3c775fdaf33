import type { Page } from "playwright-core";
import { expect } from "vitest";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { ARC, slash } from "./slash";
import {
  acceptLegal,
  answerQuestionnaire,
  checkIn,
  enterAsGuest,
  leave,
  logIn,
  openTab,
  press,
  winSeed,
} from "./steps";

async function openGarden(page: Page): Promise<void> {
  await page.getByRole("button", { name: /^深睡花园/ }).click();
  await page.getByText("1/7 株").waitFor();
}

/** Goes through the evening's ritual and sows its one seed. */
async function closeEvening(page: Page): Promise<void> {
  await press(page, "展开Velmo的趣味玩法");
  await press(page, "入夜仪式，收一收今天，再挑一件小事");
  await winSeed(page);
  await page.getByRole("button", { name: /，1 颗$/ }).click();
  await press(page, "播种");
  await page.getByText(/已种入第 1 坑$/).waitFor();
}

journey("grows a garden for somebody without a device, by what he tells of his nights", async ({ newPhone }) => {
  const { page, wakeAt } = await newPhone();
  await acceptLegal(page);
  await enterAsGuest(page);
  await answerQuestionnaire(page, "老周");
  await closeEvening(page);
  await wakeAt(timeOf("08:30", 15));
  await checkIn(page, { mood: "还行" });

  // Nobody knows how long he has slept: nothing withers for that, and the garden says what it lacks.
  await press(page, "展开Velmo的趣味玩法");
  await openGarden(page);
  const monster = page.getByRole("button", { name: /，点击驱赶$/ });
  const sprout = page.getByRole("button", { name: / 幼苗$/ });
  await sprout.or(monster).first().waitFor();
  // A slow hand is understood after two strokes in vain.
  for (let strokes = 5; await monster.count(); strokes = 3) {
    await monster.first().click();
    for (let stroke = 0; stroke < strokes; stroke++) await slash(page, ARC, 1500);
    await page.getByText("压力散开了 · 苗缓过来了").waitFor();
    await page.clock.runFor(3000);
  }
  await sprout.click();
  await page.getByText(/昨夜还没有时长，同步或录入后再来看$/).waitFor();
  await leave(page, "关闭");
  await openTab(page, "设备");
  await page.getByRole("button", { name: /录入睡眠$/ }).click();
  await page.getByLabel("睡眠时长").fill("7.5");
  await press(page, "保存");
  await openTab(page, "首页");
  await openGarden(page);
  await page.getByRole("button", { name: / 可采露$/ }).click();
  await page.getByText("7 SE", { exact: true }).waitFor();
});

journey("is true to a guest who comes back after a month, and before he lends his phone", async ({ newPhone }) => {
  const { page, wakeAt } = await newPhone();
  await acceptLegal(page);
  await enterAsGuest(page);
  await answerQuestionnaire(page, "老周");
  await wakeAt(timeOf("08:30", 1));
  await checkIn(page);

  // No streak is left, and the reminders of all those days stand there once.
  await wakeAt(timeOf("19:00", 30));
  await page.getByRole("button", { name: /^睡眠能量/ }).click();
  await page.getByText("0 天", { exact: true }).waitFor();
  await leave(page, "返回");
  await page.getByRole("button", { name: /^打开消息通知/ }).click();
  await page.getByText("入夜前的一小步").first().waitFor();
  expect(await page.getByText("入夜前的一小步").count()).toBe(1);
  await leave(page, "返回");

  // Logged in he still has his nights on this phone alone, and learns it before somebody else logs in.
  const openAccount = async () => {
    for (const way of ["打开个人设置", "账号与同步"]) await press(page, way);
  };
  await openAccount();
  await press(page, "登录或注册");
  await logIn(page, "13800138000");
  await page.getByText("，老周").waitFor();
  await openAccount();
  await press(page, "退出登录");
  await page.getByText(/你的睡眠记录、聊天和记忆没有同步到云端，只存在这台手机上。/).waitFor();
});
