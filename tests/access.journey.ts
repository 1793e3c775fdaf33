/*
 * Takes a guest through the app on one page, from the legal documents to the card that offers help
 * in danger, and calls look at the stops on the way. Each function carries on from the screen the
 * one before it left, so their order at the end of the file is part of the test. The conversation
 * with Velmo in particular is built up by seeVelmo and used again by typeInCard, speak, consult
 * and callForHelp. Where the walk has large texts, everything after the questionnaire is seen at
 * that size.
 */
import { inSight, raiseKeyboard } from "./keyboard";
import { acceptLegal, draftOf, enterAsGuest, leave, openTab, press, talk, write } from "./steps";
import { auditedWalk, enlargeTexts, type Walk } from "./walk";

async function enter({ page, look }: Walk): Promise<void> {
  await look("documents");
  await acceptLegal(page);
  await look("login");
  await enterAsGuest(page);
  await page.getByLabel("昵称").waitFor();
  await look("questionnaire");
}

/**
 * Ends on 首页 because seeSettings begins with the button 打开个人设置 and opens no tab of its own.
 */
async function seeTabs({ page, look, visit }: Walk): Promise<void> {
  for (const tab of ["设备", "发现", "推荐", "首页"]) {
    await openTab(page, tab);
    await look(tab);
  }
  await visit("晨间打卡");
  await leave(page, "关闭");
  await openTab(page, "设备");
  await page.getByRole("button", { name: /录入睡眠$/ }).click();
  await look("录入睡眠");
  await leave(page, "返回");
  await openTab(page, "首页");
}

async function seeSettings({ page, visit }: Walk): Promise<void> {
  await visit("打开个人设置");
  // Each part is left by 返回 before the next is opened, so every round starts from the list of
  // settings.
  for (const part of ["个人资料", "显示与阅读", "账号与同步", "关于"]) {
    await visit(part);
    await leave(page, "返回");
  }
  await visit("隐私与安全");
  await visit("数据授权");
  await press(page, "暂不");
  // The refused consent has to be gone before the privacy policy is opened from the page beneath
  // it.
  await page.getByText("数据与隐私").waitFor({ state: "hidden" });
  await visit("隐私政策");
  await leave(page, "返回");
  await leave(page, "返回");
  await visit("Velmo与记忆");
  await visit("Velmo对我的了解");
  await leave(page, "返回");
  await visit("Velmo记得");
  await leave(page, "返回");
}

async function seeVelmo({ page, look, visit }: Walk): Promise<void> {
  await openTab(page, "Velmo");
  await look("Velmo");
  await page.getByRole("button", { name: /^Velmo设置/ }).click();
  await look("Velmo's hours");
  await leave(page, "关闭");
  await page.getByRole("button", { name: /^对话风格/ }).click();
  await look("styles of talking");
  await visit("查看咨询历史");
  await leave(page, "关闭");

  await talk(page, "昨晚怎么样");
  await look("answer with a table");
  // The toolbox is opened anew for every tool. 冥想引导 has to stay last, since the breathing that
  // follows is started from what it brought.
  for (const tool of ["睡前仪式设计师", "反向闹钟", "睡梦画境", "睡眠角色扮演", "冥想引导"]) {
    await visit("打开创意工具箱");
    await press(page, tool);
    // A tool's name can stand in more than one place, so the last one in the document is awaited.
    await page.getByText(tool).last().waitFor();
    await look(tool);
  }
  await press(page, "开始呼吸");
  await look("breathing");
  await leave(page, "结束冥想");
  // The conversation's card may have run out by now on a slow machine: the toolbox always has a practice.
  await press(page, "打开创意工具箱");
  await press(page, "冥想引导");
  await page
    .getByRole("button", { name: /^身体扫描/ })
    .last()
    .click();
  await visit("开始扫描");
  await leave(page, "结束冥想");
}

async function speak({ page, look, visit }: Walk): Promise<void> {
  // Granted beforehand, so that no question of the browser's own stands in the way of the
  // recording.
  await page.context().grantPermissions(["microphone"]);
  await visit("切换到语音输入");
  await page.getByRole("switch").click();
  await leave(page, "同意并继续");
  await look("speaking instead of writing");
  // A click would let go at once. Hovering and pressing apart keeps the button down, and the
  // recording lasts as long as that.
  await page.getByRole("button", { name: "按住说话" }).hover();
  await page.mouse.down();
  await page.getByText("上滑取消 · 松开发送").waitFor();
  await look("recording");
  // With the button still down, the pointer slides up to the heading, which is the gesture for
  // throwing the recording away. Letting go before this would send it.
  await page.getByRole("heading", { name: "Velmo" }).hover();
  await look("recording thrown away");
  await page.mouse.up();
  await press(page, "切换到键盘输入");
}

/**
 * Opens nothing itself: the card with this field has to be in the conversation already, as
 * seeVelmo leaves it.
 */
async function typeInCard({ page }: Walk): Promise<void> {
  const field = page.getByPlaceholder("描述你梦中的画面或想要的意境...");
  await field.click();
  await raiseKeyboard(page, true);
  // The tabs make room for the keyboard. Only when they are gone do the field and the send button
  // stand where they will stay to be checked.
  await page.getByRole("tab").first().waitFor({ state: "hidden" });
  await inSight(field);
  await inSight(page.getByRole("button", { name: "发送" }));
  await raiseKeyboard(page, false);
}

async function consult({ page, look, visit }: Walk): Promise<void> {
  await write(page, "最近三周凌晨三点就醒，再也睡不着，怎么办");
  await page.getByRole("button", { name: "想事情" }).waitFor();
  await inSight(page.getByText(/^醒着的那段时间/).last(), true);
  await look("question of a consultation");
  await visit("咨询历史");
  await leave(page, "关闭");
  await press(page, "想事情");
  await page.getByRole("button", { name: "看手机" }).waitFor();
  await visit("暂停咨询");
  await visit("继续咨询");
  // Ending the consultation is what brings the button for its summary, so pausing and going on
  // have to be tried before.
  await press(page, "结束咨询");
  const summary = page.getByRole("button", { name: /^查看咨询小结/ });
  await summary.waitFor();
  await look("result of a consultation");
  await summary.click();
  await look("summary of a consultation");
  await press(page, "返回");
  await leave(page, "关闭");
}

async function callForHelp({ page, look }: Walk): Promise<void> {
  await write(page, "活着没意思");
  await page.getByRole("alert").waitFor();
  await look("help in danger");
  // The keyboard covers neither the answer to the card's question nor the way to send it.
  await raiseKeyboard(page, true);
  await draftOf(page).fill("她现在不喘气了");
  await inSight(page.getByRole("button", { name: "发送", exact: true }));
  await press(page, "发送");
  await raiseKeyboard(page, false);
  await page.getByText("请立即求助").waitFor();
  // Puts the first alert away, or the wait for an alert after the memory is added could be met by
  // this old one.
  await press(page, "关闭提示");
  await openTab(page, "首页");
  // The same danger is now written outside the conversation, as a memory, and has to raise the
  // alert there too.
  for (const way of ["打开个人设置", "Velmo与记忆", "Velmo记得"]) await press(page, way);
  await page.getByLabel("记忆内容").fill("我不想活了");
  await press(page, "添加");
  await page.getByRole("alert").waitFor();
  await look("help above a page");
}

auditedWalk("names every control and makes it easy to hit", async (walk) => {
  await enter(walk);
  // The questionnaire is looked at in both sizes: once inside enter, and once more after the texts
  // have grown.
  if (walk.hasLargeTexts) {
    await enlargeTexts(walk.page);
    await walk.look("large questionnaire");
  }
  await press(walk.page, "稍后再说");
  await seeTabs(walk);
  await seeSettings(walk);
  await seeVelmo(walk);
  await typeInCard(walk);
  await speak(walk);
  await consult(walk);
  await callForHelp(walk);
});
