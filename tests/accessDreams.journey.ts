/*
 * Lets a guest record a dream and have it read in the conversation, then logs in and joins a
 * circle. The dream is saved before Velmo is asked about it, and the login comes before the steps
 * on 发现 that follow it.
 */
import { acceptLegal, answerQuestionnaire, enterAsGuest, leave, logIn, openTab, press, talk } from "./steps";
import { auditedWalk, enlargeTexts } from "./walk";

auditedWalk(
  "tells a dream, finds it again, and joins a circle",
  async ({ page, look, visit, hasLargeTexts }) => {
    await acceptLegal(page);
    await enterAsGuest(page);
    if (hasLargeTexts) await enlargeTexts(page);
    await answerQuestionnaire(page, "小夜");
    await press(page, "展开Velmo的趣味玩法");
    await page.getByRole("button", { name: /^记梦/ }).click();
    await page.getByLabel("梦的内容").fill("外婆在井边叫我，井里全是星星，门后面是海");
    await look("recorder");
    await press(page, "保存");
    await page.getByText("梦境已收录").waitFor();
    await openTab(page, "Velmo");
    await talk(page, "解梦");
    await look("reading a dream");
    await visit("打开解梦档案 · 梦境星图");
    await leave(page, "关闭");

    await openTab(page, "发现");
    // A guest is led from here to the settings, where the login is. Afterwards 发现 has to be opened
    // again.
    await press(page, "前往登录 / 设置");
    await press(page, "账号与同步");
    await press(page, "登录或注册");
    await logIn(page, "13700137000");
    await openTab(page, "发现");
    await visit("写梦投递");
    await leave(page, "关闭");
    await visit("拾取一只");
    await leave(page, "关闭");
    await press(page, "随机加入");
    // Asks for a digit after 第, as in 第 3, so a card without a rank yet doesn't end the wait.
    const circle = page.getByText(/^我的名次 第 \d/);
    await circle.waitFor();
    await look("circle's card");
    await circle.click();
    await page.getByText("贡献排行").waitFor();
    await look("circle");
    await visit("眠友圈规则");
  },
  { isLong: true },
);
