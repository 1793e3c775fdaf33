/*
 * Follows the evening's ritual from its threshold to the seed in the garden, each step opened by
 * the one before. The later steps happen in windows that lie above one another, so they are found
 * by their place in the document.
 */
import { acceptLegal, answerQuestionnaire, enterAsGuest, press } from "./steps";
import { auditedWalk, enlargeTexts } from "./walk";

auditedWalk(
  "goes through the evening's ritual by ear",
  async ({ page, look, visit, hasLargeTexts }) => {
    await acceptLegal(page);
    await enterAsGuest(page);
    if (hasLargeTexts) await enlargeTexts(page);
    await answerQuestionnaire(page, "小夜");
    await press(page, "展开Velmo的趣味玩法");
    await page.getByRole("button", { name: /^入夜仪式/ }).click();
    await look("threshold");
    await visit("进入今夜");
    await visit("软，有点累、想靠");
    await visit("跳过粉碎室，直接留下感受");
    await page.getByRole("button", { name: /^明天的会/ }).click();
    await press(page, "生成今夜态");
    await page.getByRole("button", { name: "去抽今晚的签" }).waitFor();
    await look("portrait");
    await visit("去抽今晚的签");
    await press(page, "进入这一幕");
    // Looked up anew at each use, so act means whichever dialog stands last at that moment.
    const act = page.getByRole("dialog").last();
    const taken = act.getByRole("button", { name: /^选好了/ });
    await taken.waitFor();
    await look("act");
    // A card has to be chosen before the button 选好了 is pressed.
    await act.getByRole("button").nth(1).click();
    await taken.click();
    await look("card in hand");
    await act.getByRole("button").last().click();
    const stamp = act.getByRole("button", { name: /^按住/ });
    await stamp.waitFor();
    await look("stamp");
    // The stamp asks to be held, but here it gets a bare click with no pointer behind it, as a
    // screen reader gives it.
    await stamp.dispatchEvent("click");
    await act.getByText(/^种子 \+1/).waitFor();
    await look("seed");
    await visit("完成");
    await visit("去花园播种", "我的种子");
    // Garden and bag slide in together, and a browser takes whichever stands last for the window on top.
    await page.getByLabel("关闭", { exact: true }).last().click();
    await page.getByRole("heading", { name: "我的种子", exact: true }).waitFor({ state: "hidden" });
  },
  { isLong: true },
);
