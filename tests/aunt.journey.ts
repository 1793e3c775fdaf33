/*
 * Walks one phone through a guest's week: large text, a wakeful night, check-ins, a question to an
 * expert, and a login on day five. Each `wakeAt` moves the phone's clock on, so the steps must
 * keep their order. What she did as a guest has to outlast the login, then reach a second phone
 * under the same number by way of the server's store.
 */
import { expect, vi } from "vitest";
import { SIZES, timeOf } from "./harness";
import { journey } from "./journey";
import {
  acceptLegal,
  agree,
  allowCloudSync,
  answerQuestionnaire,
  checkIn,
  enterAsGuest,
  enterNumber,
  leave,
  logIn,
  openTab,
  press,
  talk,
} from "./steps";

const AUNT = "13800138000";

journey("keeps a guest of 70 company for a week, and her week when she logs in", async ({ newPhone, server }) => {
  const { page, wakeAt } = await newPhone(SIZES.small);
  await acceptLegal(page);
  await enterAsGuest(page);
  await answerQuestionnaire(page, "王阿姨");
  await press(page, "打开个人设置");
  await press(page, "显示与阅读");
  await page.getByRole("radio", { name: "特大" }).click();
  await leave(page, "返回");
  await leave(page, "关闭");

  // Awake at night: rain, and a breath that no page of conditions gets in the way of.
  await wakeAt(timeOf("03:10", 1));
  await openTab(page, "Velmo");
  await talk(page, "放雨声");
  await openTab(page, "首页");
  await page.getByRole("button", { name: /^冥想放松/ }).click();
  await press(page, "结束冥想");

  // A wrong tap, mended; Home shows what she told.
  await wakeAt(timeOf("07:30", 1));
  await checkIn(page, { mood: "很好" });
  // The later answer must replace the first: the overview is asked for 很差 and 01:00 后, so the run
  // stops there if 很好 stayed.
  await checkIn(page, { mood: "很差", bedtime: "01:00 后" });
  const overview = page.getByLabel("昨夜概览");
  await overview.getByText("很差").waitFor();
  await overview.getByText("01:00 后").waitFor();
  await press(page, "查看详细建议");
  await press(page, "加入 3 次尝试");
  await press(page, "好");
  await leave(page, "返回");

  await page.getByRole("button", { name: /^专家咨询/ }).click();
  await page.getByLabel("咨询问题").fill("我七十岁，每天凌晨三点多就醒，要不要吃药？");
  await page.getByRole("dialog").getByRole("checkbox").click();
  await press(page, "提交异步咨询申请");
  // The text must lie below the screen's top edge, not merely exist: a y of -40 is asked again, 80
  // passes. Without a box y is undefined, which fails as well.
  await expect
    .poll(() =>
      page
        .getByText("咨询申请已提交")
        .boundingBox()
        .then((box) => box?.y),
    )
    .toBeGreaterThan(0);
  await leave(page, "关闭");

  // The check-in was forgotten until noon.
  await wakeAt(timeOf("12:05", 2));
  await press(page, "晨间打卡");
  await leave(page, "关闭");
  await checkIn(page, { mood: "还行" });

  await wakeAt(timeOf("19:00", 5));
  await press(page, "打开个人设置");
  await press(page, "账号与同步");
  await press(page, "登录或注册");
  await agree(page);
  await enterNumber(page, AUNT);
  await page.getByText("，王阿姨").waitFor();
  await page
    .getByLabel(/最近一晚$/)
    .getByText("还行")
    .waitFor();
  await allowCloudSync(page);
  // Waits for her words to reach the server. Without it the second phone could log in too early
  // and find no talk to show.
  await vi.waitUntil(() => JSON.stringify(server.store.list("domain")).includes("放雨声"), { timeout: 20_000 });

  const daughter = await newPhone();
  await daughter.wakeAt(timeOf("11:00", 6));
  await acceptLegal(daughter.page);
  await logIn(daughter.page, AUNT);
  await daughter.page.getByText("，王阿姨").waitFor();
  await daughter.page
    .getByLabel(/最近一晚$/)
    .getByText("还行")
    .waitFor();
  await openTab(daughter.page, "Velmo");
  await daughter.page.getByText("放雨声").first().waitFor();
});
