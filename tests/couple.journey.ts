/*
 * Two accounts use one phone in turn. The first links a bed, sleeps a night on it and hears the
 * report; the second must find neither nights nor devices; and the first gets both back on return.
 * Phone, server and bed have to agree on the time, so the clocks are set together before the
 * report is opened.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { setServerClock } from "../server/clock";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, allowCloudSync, answerQuestionnaire, leave, logIn, openTab, press, talk } from "./steps";

const [WEI, FANG] = ["13700137000", "13600136000"] as const;
const BED = "Velmo智能撑腰床垫";

async function linkBed(page: Page): Promise<void> {
  await page.evaluate("Object.assign(window.phone.qelBed, { isInReach: true, joinMs: 0 })");
  await openTab(page, "设备");
  await page.getByRole("button", { name: "添加设备" }).last().click();
  await page.getByRole("button", { name: BED }).click();
  await press(page, "扫描附近设备");
  await page.getByText("VQ-ISWB21200-A1B2C3").click();
  await page.getByLabel("Wi‑Fi 名称").fill("Home");
  await press(page, "使用这个名称");
  // A wrong password first, with a space where the right one has a hyphen. The failed binding must
  // leave the form usable, so that the second try needs the password alone.
  await page.getByLabel("Wi‑Fi 密码").fill("good night");
  await press(page, "写入 Wi‑Fi 并绑定");
  await page.getByText(/请检查 Wi‑Fi 名称和密码/).waitFor();
  await press(page, "好");
  await page.getByLabel("Wi‑Fi 密码").fill("good-night");
  await press(page, "写入 Wi‑Fi 并绑定");
  await page.getByRole("switch").click();
  await press(page, "同意并继续");
  await leave(page, "返回");
}

async function changeUser(page: Page, phone: string): Promise<void> {
  await openTab(page, "首页");
  await press(page, "打开个人设置");
  await press(page, "账号与同步");
  await press(page, "退出登录");
  await page.getByRole("alertdialog").getByRole("button", { name: "退出登录" }).click();
  await logIn(page, phone);
  // The last user's data leaves the phone here. What he sees after coming back must therefore come
  // from the server, which is why he allowed cloud sync at the start.
  await press(page, "删除并继续");
}

journey("shares a phone, and not the nights of the bed", async ({ newPhone, server }) => {
  const { page } = await newPhone();
  await acceptLegal(page);
  await logIn(page, WEI);
  await answerQuestionnaire(page, "周伟");
  await allowCloudSync(page);
  await linkBed(page);
  await openTab(page, "首页");
  await page.getByRole("button", { name: /^睡眠监测/ }).click();
  await press(page, "开始睡眠监测");
  await page.getByRole("switch", { name: "睡眠分期监测" }).click();
  await press(page, "同意并继续");
  await page.getByText("Velmo正在守护你的梦境").waitFor();

  // The app stays open all night; the bed's clock goes on too.
  const time = timeOf("07:20", 1);
  setServerClock(server.store, time);
  const body = JSON.stringify({ sn: "A1B2C3", time });
  await fetch(`${server.url}/_control/beds`, { method: "POST", headers: { "Content-Type": "application/json" }, body });
  // Forwards by the difference to the page's own clock, not by a fixed span: from 22:00 to 07:20
  // it would be 9 h 20 min, or 33,600,000 ms.
  await page.clock.fastForward(Number(time) - Number(await page.evaluate("Date.now()")));
  await press(page, "结束监测，查看报告");
  await page.getByText(`首页和报告用的是${BED}估计：7小时40分钟`).waitFor();
  await leave(page, "返回");
  await openTab(page, "Velmo");
  await talk(page, "昨晚睡得怎么样");
  expect(await page.getByText(/共睡 7h40m/).count()).toBeGreaterThan(0);

  await changeUser(page, FANG);
  await answerQuestionnaire(page, "小芳");
  await page.getByText("还没有睡眠记录").first().waitFor();
  // An answer about the first user's night must not be read aloud to the second.
  expect(await page.evaluate("window.phone.voice.isSpeaking()")).toBe(false);
  await openTab(page, "设备");
  await page.getByText("还没有添加设备").waitFor();

  await changeUser(page, WEI);
  await page.getByText("7小时40分钟", { exact: true }).first().waitFor();
  await openTab(page, "设备");
  await page.getByText(`${BED} 已连接`).waitFor();
});
