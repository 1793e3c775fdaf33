/*
 * Follows the invitations in the small Velmo's menu on the home screen: a message, a short chat
 * and the evening's ritual. Each choice takes the menu away, so holdVelmo opens it again before
 * the next one.
 */
import type { Page } from "playwright-core";
import { acceptLegal, answerQuestionnaire, enterAsGuest, leave, press } from "./steps";
import { auditedWalk, enlargeTexts } from "./walk";

/** Holds Velmo as a slow hand does, which never taps her. */
async function holdVelmo(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Velmo", exact: true }).hover();
  await page.mouse.down();
  // The button is let go only once the menu stands there, so the hold lasts as long as the app
  // needs and no set time has to be guessed.
  await page.getByRole("dialog").waitFor();
  await page.mouse.up();
}

auditedWalk(
  "goes with the small Velmo where she invites to",
  async ({ page, look, visit, hasLargeTexts }) => {
    await acceptLegal(page);
    await enterAsGuest(page);
    if (hasLargeTexts) await enlargeTexts(page);
    await answerQuestionnaire(page, "小夜");
    await page.getByRole("button", { name: "Velmo", exact: true }).waitFor();
    await look("home with Velmo");
    await holdVelmo(page);
    await look("her menu");
    await visit("留言，给Velmo留言", "给Velmo留言");
    await leave(page, "关闭");
    await holdVelmo(page);
    await visit("聊天，半屏快聊", "和Velmo聊两句");
    await leave(page, "关闭");
    await holdVelmo(page);
    await press(page, "现在去，今晚仪式还没走，三分钟就好。");
    await page.getByRole("button", { name: "进入今夜" }).waitFor();
  },
  { isLong: true },
);
