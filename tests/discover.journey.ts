/*
 * Walks the Discover tab first as a guest, who can write but not publish, then as a logged-in user
 * who posts, comments, and opens a tip and an author's page. `look` and `visit` stop at the
 * screens on the way, so each wait before a `look` makes sure that its content is there.
 */
import { acceptLegal, enterAsGuest, leave, logIn, openTab, press, sheetOf } from "./steps";
import { auditedWalk, enlargeTexts } from "./walk";

auditedWalk(
  "writes as a guest, and to others once logged in",
  async ({ page, look, visit, hasLargeTexts }) => {
    // Sought inside the sheet, by its exact name, since the tab has a 发布 button of its own that
    // opens the sheet.
    const publish = () => sheetOf(page).getByRole("button", { name: "发布", exact: true }).click();
    await acceptLegal(page);
    await enterAsGuest(page);
    if (hasLargeTexts) await enlargeTexts(page);
    await press(page, "稍后再说");
    await openTab(page, "发现");
    await page.getByText("登录后进入朋友圈").waitFor();
    await look("a guest's tab");
    await visit("发布", "发布到zu");
    await page.getByLabel("动态内容").fill("今晚想早点放下手机。");
    await publish();
    await page.getByText("请先登录再发布，草稿已保留").waitFor();
    await leave(page, "关闭");
    await press(page, "前往登录 / 设置");
    await press(page, "账号与同步");
    await press(page, "登录或注册");
    await logIn(page, "13700137000");
    await press(page, "稍后再说");

    await openTab(page, "发现");
    await page.getByText("晚风与茶").first().waitFor();
    await look("the feed");
    // Nothing is typed this time: the sheet must still hold the guest's draft, which is then
    // looked for in the feed.
    await press(page, "发布");
    await publish();
    await sheetOf(page).waitFor({ state: "hidden" });
    await page.getByText("今晚想早点放下手机。").waitFor();
    await page.getByRole("button", { name: "评论", exact: true }).last().click();
    await page.getByLabel("你的评论").fill("晚安");
    await press(page, "发送评论");
    await page.getByText("评论 (1)").waitFor();
    await look("comments");
    await leave(page, "关闭");
    await page.getByRole("button", { name: "打赏", exact: true }).last().click();
    await page.getByText("自定义金额").waitFor();
    await look("a tip");
    await leave(page, "关闭");
    await page.getByRole("button", { name: "查看 晚风与茶 的主页" }).click();
    await page.getByText("TA的动态").waitFor();
    await look("an author");
    await leave(page, "关闭");
    await visit("我的zu", "我的zu");
  },
  { isLong: true },
);
