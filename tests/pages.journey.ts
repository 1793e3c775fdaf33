import type { Page } from "playwright-core";
import { expect } from "vitest";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, enterAsGuest, leave, logIn, openTab, press } from "./steps";

/** What the phone was asked to show and didn't. */
const refusals = (page: Page) =>
  page.evaluate(() => (window as unknown as { phone: { windows: { refusals: string[] } } }).phone.windows.refusals);

const heading = (page: Page, name: string) => page.getByRole("heading", { name, exact: true });

for (const windows of ["Android", "iPhone"]) {
  journey(`leads from page to page where windows are an ${windows}'s`, async ({ newPhone }) => {
    const { page, wakeAt } = await newPhone();
    await page.evaluate((kind) => localStorage.setItem("phoneWindows", kind), windows);
    // At this hour the guide still asks whether it may use the cloud's voice.
    await wakeAt(timeOf("20:30"));

    await page.getByText("《隐私政策》", { exact: true }).click();
    await heading(page, "隐私政策").waitFor();
    await press(page, "返回");
    await acceptLegal(page);
    await enterAsGuest(page);
    await press(page, "稍后再说");

    await press(page, "打开个人设置");
    await press(page, "Velmo与记忆");
    await press(page, "Velmo记得");
    await page.getByLabel("记忆内容").fill("睡前喜欢听雨声");
    await leave(page, "返回");
    await press(page, "打开个人设置");
    await press(page, "Velmo与记忆");
    await press(page, "Velmo记得");
    expect(await page.getByLabel("记忆内容").inputValue()).toBe("睡前喜欢听雨声");
    await leave(page, "返回");

    await openTab(page, "Velmo");
    await page.getByRole("button", { name: /^对话风格/ }).click();
    await press(page, "查看咨询历史");
    await heading(page, "咨询历史").waitFor();
    await press(page, "开始专业咨询");
    await page.getByText("已切换·专业").waitFor();
    await press(page, "打开创意工具箱");
    await press(page, "冥想引导");
    await press(page, "开始呼吸");
    await leave(page, "暂不");
    await leave(page, "结束冥想");

    await openTab(page, "首页");
    await press(page, "打开个人设置");
    await press(page, "账号与同步");
    await press(page, "登录或注册");
    await logIn(page, "13800138000");
    await press(page, "稍后再说");
    await press(page, "打开个人设置");
    await press(page, "账号与同步");
    await press(page, "退出登录");
    await page.getByRole("alertdialog").getByRole("button", { name: "退出登录" }).click();
    await page.getByText("登录或注册").waitFor();
    expect(await refusals(page)).toEqual([]);
  });
}
