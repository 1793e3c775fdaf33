/*
 * Checks that the first tab follows the clock while the app stays open, and that its buttons lead
 * to their places and back. No restart brings the new day: the app goes to the background, the
 * clock is set, and the return must renew greeting, date and check-in.
 */
import type { Page } from "playwright-core";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, answerQuestionnaire, checkIn, leave, logIn, openTab, press } from "./steps";

type AppState = "background" | "active";

/**
 * Sent as text, so the compiler doesn't check it; state fits between the quotes because AppState
 * allows just two plain words.
 */
const put = (page: Page, state: AppState) => page.evaluate(`window.phone.appState.set("${state}")`);

/**
 * Noon in Shanghai is 04:00 UTC of the same date, so the cut ISO text names the right day. Number
 * drops leading zeros: 2026-06-05 gives "6月5日 · 星期", and the weekday may follow, as getByText
 * accepts a part.
 */
const dateText = (days: number) => {
  const [, month, day] = timeOf("12:00", days).toISOString().slice(0, 10).split("-").map(Number);
  return `${month}月${day}日 · 星期`;
};

journey("greets the morning though it was left open, and leads everywhere from the first tab", async ({ newPhone }) => {
  const { page } = await newPhone();
  await acceptLegal(page);
  await logIn(page, "13800138000");
  await answerQuestionnaire(page, "小夜");
  await page.getByText("晚安，小夜").waitFor();
  await page.getByText(dateText(0)).waitFor();
  await page.getByRole("button", { name: "晨间打卡，明早打卡" }).waitFor();
  await checkIn(page);
  await page.getByText("昨夜概览").waitFor();

  await put(page, "background");
  // Moves the date without firing timers, which leaves the renewal to the return below.
  await page.clock.setSystemTime(timeOf("07:05", 1));
  await put(page, "active");
  await page.getByText("早上好，小夜").waitFor();
  await page.getByText(dateText(1)).waitFor();
  await page.getByText(/最近一晚$/).waitFor();
  await checkIn(page);
  await page.getByText("昨夜概览").waitFor();
  await page.getByRole("button", { name: "晨间打卡，已完成" }).waitFor();

  await press(page, "查看这晚分析");
  await press(page, "返回");
  await press(page, "查看详细建议");
  await leave(page, "返回");
  // The evening's notices may have come in by now.
  await page.getByRole("button", { name: /^打开消息通知/ }).click();
  await leave(page, "返回");
  await page.getByRole("button", { name: /^专家咨询，/ }).click();
  await leave(page, "关闭");
  await page.getByRole("button", { name: /^连接设备，/ }).click();
  await page.getByRole("tab", { name: "设备", selected: true }).waitFor();
  await openTab(page, "首页");
  await page.getByRole("button", { name: /^冥想放松，/ }).click();
  await press(page, "暂不");
  await press(page, "结束冥想");
});
