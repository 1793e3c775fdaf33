/*
 * A consultation is begun in the chat, broken off when she is tired, and ended the next evening
 * with a night entered by hand in between. Its summary must hold her own words, on this phone and
 * on a second one that logs in with the same number. Cloud sync is allowed before the talk, as the
 * second phone gets the summary through the server.
 */
import { vi } from "vitest";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, allowCloudSync, answerQuestionnaire, leave, logIn, openTab, press, write } from "./steps";

const ANNA = "13800138000";
/**
 * Typed instead of pressing an offered answer, and later sought exactly as it stands in both
 * summaries.
 */
const OWN_WORDS = "一般都在看手机，看到十二点";

journey(
  "holds a consultation over two evenings, and hands its summary to the next phone",
  async ({ newPhone, server }) => {
    const { page, wakeAt } = await newPhone();
    await acceptLegal(page);
    await logIn(page, ANNA);
    await answerQuestionnaire(page, "小夜");
    await allowCloudSync(page);
    await openTab(page, "Velmo");
    await write(page, "最近三周凌晨三点就醒，再也睡不着，怎么办");
    await press(page, "想事情");
    await page.getByRole("button", { name: "看手机" }).waitFor();
    await write(page, OWN_WORDS);
    await page.getByRole("button", { name: "犯困" }).waitFor();
    await write(page, "我有点困了，先不聊了");
    await page.getByRole("button", { name: "继续咨询" }).waitFor();

    await wakeAt(timeOf("07:20", 1));
    await openTab(page, "设备");
    await page.getByRole("button", { name: /录入睡眠$/ }).click();
    await page.getByRole("textbox", { name: "睡眠评分" }).fill("60");
    // Hours with a fraction: 5.5 is 5 hours and 0.5 × 60 = 30 minutes, which the chat must show as
    // 5小时30分钟.
    await page.getByLabel("睡眠时长").fill("5.5");
    await page.getByLabel("深睡比例").fill("12");
    await press(page, "保存");
    await page.getByRole("dialog").waitFor({ state: "hidden" });

    await wakeAt(timeOf("20:45", 1));
    await openTab(page, "Velmo");
    await press(page, "继续咨询");
    await press(page, "犯困");
    // Home shows the length of the night, too.
    await page.getByText("5小时30分钟", { exact: true }).nth(1).waitFor();
    await page.getByRole("button", { name: /^查看咨询小结/ }).click();
    await page.getByRole("dialog").getByText(OWN_WORDS, { exact: true }).waitFor();
    // The second phone may log in once the plan is on the server; sooner, its history could still
    // be empty.
    await vi.waitUntil(() => JSON.stringify(server.store.list("domain")).includes("planTonight"), { timeout: 20_000 });

    const next = await newPhone();
    await next.wakeAt(timeOf("20:50", 1));
    await acceptLegal(next.page);
    await logIn(next.page, ANNA);
    await openTab(next.page, "Velmo");
    await next.page.getByRole("button", { name: /^对话风格/ }).click();
    // The count proves that the two evenings were kept as one consultation, not two.
    await press(next.page, "查看咨询历史（1）");
    await next.page.getByRole("button", { name: /^睡眠困扰/ }).click();
    await next.page.getByRole("dialog").getByText(OWN_WORDS, { exact: true }).waitFor();
    await press(next.page, "返回");
    await leave(next.page, "关闭");
  },
);
