import type { Page } from "playwright-core";
import { CODE } from "./harness";

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

export const press = (page: Page, name: string) => button(page, name).click();

/** The box itself, not the links beside it. */
export const agree = (page: Page) => page.getByRole("checkbox").click({ position: { x: 8, y: 20 } });

export async function acceptLegal(page: Page): Promise<void> {
  await agree(page);
  await press(page, "同意并继续");
}

export async function enterAsGuest(page: Page): Promise<void> {
  await agree(page);
  await press(page, "暂不登录，先体验");
}

export async function logIn(page: Page, phone: string): Promise<void> {
  await agree(page);
  await page.getByLabel("手机号").fill(phone);
  await press(page, "获取验证码");
  await press(page, "好");
  await page.getByLabel("验证码", { exact: true }).fill(CODE);
  await press(page, "登录 / 注册");
}

export async function answerQuestionnaire(page: Page, nickname: string): Promise<void> {
  await page.getByLabel("昵称").fill(nickname);
  await press(page, "下一步");
  await press(page, "下一步");
  await page.getByRole("radio", { name: "醒得太早" }).click();
  await press(page, "完成");
  await press(page, "好的");
}

export const openTab = (page: Page, name: string) => page.getByRole("tab", { name }).click();
