/*
 * Two phones share one server: a guest's dream survives her login and is thrown, the other user
 * answers it, and she then joins a circle whose earnings she claims in the next week. `steer` sets
 * what the simulated strangers do between the steps, so each call has to come before the press
 * that depends on it.
 */
import { expect } from "vitest";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, answerQuestionnaire, enterAsGuest, leave, logIn, openTab, press, sheetOf } from "./steps";

const [YUN, BEN] = ["13700137000", "13600136000"] as const;
const DREAM = "外婆的院子里有一口井，井里全是星星";

journey("throws a dream to strangers, and shares out what a week's circle has earned", async ({ newPhone, server }) => {
  const steer = (body: object) =>
    fetch(`${server.url}/_control/strangers`, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(body),
    });
  const [yun, ben] = [await newPhone(), await newPhone()];

  // The login takes all screens away, and not a word of her dream.
  const her = yun.page;
  await acceptLegal(her);
  await enterAsGuest(her);
  await answerQuestionnaire(her, "阿云");
  await openTab(her, "发现");
  await press(her, "写梦投递");
  await her.getByLabel("梦的内容").fill(DREAM);
  await press(her, "改写成诗");
  await press(her, "去登录");
  await press(her, "账号与同步");
  await press(her, "登录或注册");
  await logIn(her, YUN);
  await openTab(her, "发现");
  await press(her, "写梦投递");
  // The draft was written before the login, so finding it word for word shows that it was kept.
  // Nothing is typed again before it is thrown.
  expect(await her.getByLabel("梦的内容").inputValue()).toBe(DREAM);
  await press(her, "改写成诗");
  await press(her, "确认投递");
  await her.getByText("已成功投递").waitFor();
  await leave(her, "关闭");

  const his = ben.page;
  await acceptLegal(his);
  await logIn(his, BEN);
  await answerQuestionnaire(his, "本");
  await openTab(his, "发现");
  // Has to be set before he picks one up: the dream in his hand must be hers, since her phone
  // later waits for his answer.
  await steer({ away: true });
  await press(his, "拾取一只");
  await his.getByLabel("回一句给陌生旅人").fill("我也见过那口井。");
  await press(his, "送出回声");
  await his.getByText("你的回声已漂向星海").waitFor();

  await openTab(her, "首页");
  await openTab(her, "发现");
  await her.getByText("有人在星海捡到了你的梦 · 查看回声").click();
  await her.getByText("我也见过那口井。").waitFor();
  await leave(her, "关闭");

  // Three strangers give 40 each, and she one post: 500 × 1 / 121 is 4.13, and the rounding leaves her 4.
  await steer({ away: false });
  await press(her, "随机加入");
  await her.getByText("我的名次 第 4 · 本周 0 次").click();
  await press(her, "去分享昨夜 / 发动态");
  await press(her, "发动态");
  await sheetOf(her).getByRole("textbox").first().fill("今晚早点躺下听雨");
  await sheetOf(her).getByRole("button", { name: "发布", exact: true }).click();
  await steer({ deeds: 40 });
  await openTab(her, "首页");
  await openTab(her, "发现");
  await her.getByText("我的名次 第 4 · 本周 1 次 · 预计 4 SE").waitFor();

  // Days until the next Monday, never 0: a Sunday gives 8 % 7 = 1, a Tuesday 6, and a Monday 7 % 7
  // = 0, which `||` turns into 7. The claim needs a week that has ended.
  const monday = (8 - timeOf("12:00").getUTCDay()) % 7 || 7;
  await yun.wakeAt(timeOf("00:10", monday));
  await openTab(her, "发现");
  await press(her, "领取上周分成 4 SE");
  await her.getByText("已领取上周分成 4 SE").waitFor();
  await press(her, "随机加入");
  await her.getByText(/^我的名次 第 \d · 本周 0 次$/).waitFor();
});
