import type { Page } from "playwright-core";
import { journey } from "./journey";
import { acceptLegal, answerQuestionnaire, leave, logIn, openTab, press, sheetOf } from "./steps";

const POST = "今晚把手机放在客厅了";
const ANSWER = "我也放了，晚安";

async function joinCircle(page: Page, number: string, nickname: string): Promise<void> {
  await acceptLegal(page);
  await logIn(page, number);
  await answerQuestionnaire(page, nickname);
  await openTab(page, "发现");
  await press(page, "随机加入");
  await page.getByText(/^我的名次 第 \d/).waitFor();
}

journey("writes to a circle, and is answered on another's phone", async ({ newPhone }) => {
  const [{ page: hers }, { page: his }] = [await newPhone(), await newPhone()];
  await joinCircle(hers, "13700137000", "阿云");
  await press(hers, "发布");
  await hers.getByLabel("动态内容").fill(POST);
  await sheetOf(hers).getByRole("button", { name: "发布", exact: true }).click();
  await hers.getByText(POST).waitFor();

  await joinCircle(his, "13600136000", "阿本");
  await his.getByText(POST).waitFor();
  await his.getByRole("button", { name: "评论", exact: true }).first().click();
  await his.getByLabel("你的评论").fill(ANSWER);
  await press(his, "发送评论");
  await his.getByText("评论 (1)").waitFor();
  await leave(his, "关闭");

  await openTab(hers, "首页");
  await openTab(hers, "发现");
  const comments = hers.getByRole("button", { name: "评论", exact: true }).first();
  await comments.getByText("1").waitFor();
  await comments.click();
  await hers.getByText(ANSWER).waitFor();
  await sheetOf(hers).getByText("阿本").waitFor();
});
