import type { Page } from "playwright-core";
import { expect } from "vitest";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, answerQuestionnaire, logIn, openTab, press } from "./steps";

type Notices = typeof import("../simulator/phone")["phone"]["notifications"];

const withNotices = <T>(page: Page, steer: (notices: Notices) => T) =>
  page.evaluate(`(${steer})(window.phone.notifications)`) as Promise<T>;

const kept = (page: Page) =>
  withNotices(page, (notices) => [...notices.pending(), ...notices.shown()].map(({ data }) => data?.action));

journey(
  "is asked once for notices, led to the check-in by one, and left alone after a logout",
  async ({ newPhone }) => {
    const { page, wakeAt } = await newPhone();
    await withNotices(page, (notices) => Object.assign(notices, { permission: "askable" }));
    await acceptLegal(page);
    await logIn(page, "13800138000");
    await page.getByLabel("昵称").waitFor();
    expect(await withNotices(page, ({ permission }) => permission)).toBe("askable");
    await answerQuestionnaire(page, "小满");
    await expect.poll(() => kept(page), { timeout: 20_000 }).toContain("morning_checkin");

    await wakeAt(timeOf("08:40", 1));
    await withNotices(page, (notices) => notices.tapToStart("report_morning_checkin")).catch(() => undefined);
    const sheet = page.getByRole("dialog");
    await sheet.getByRole("button", { name: "很好" }).click();
    await sheet.getByRole("button", { name: "23:00 前" }).click();
    await press(page, "完成晨间打卡");
    await page.getByText("已点亮一格").waitFor();
    // Now he has a night to lose.
    await page.waitForFunction(() =>
      document.querySelector("[role=alertdialog]")?.textContent.includes("没有存到云端"),
    );

    await openTab(page, "首页");
    await press(page, "打开个人设置");
    await press(page, "账号与同步");
    await press(page, "退出登录");
    await page.getByRole("alertdialog").getByRole("button", { name: "退出登录" }).click();
    await page.getByLabel("手机号").waitFor();
    expect(await kept(page)).toEqual([]);
  },
);
