import type { Page } from "playwright-core";
import { expect } from "vitest";
import { SIZES, timeOf } from "./harness";
import { journey } from "./journey";
import {
  acceptLegal,
  allowCloudSync,
  answerQuestionnaire,
  leave,
  linkRing,
  logIn,
  openTab,
  press,
  talk,
} from "./steps";

const LIN = "13900139000";

/** The traveller sleeps with the ring until this time. */
const sleep = (page: Page, until: Date, minutes: number) =>
  page.evaluate(`window.phone.ring.sleep(${until.getTime()}, ${minutes})`);

journey("wears a ring through a bad night, a train and a flight, and takes his leave", async ({ newPhone, server }) => {
  const { page, wakeAt, setOffline } = await newPhone();
  await acceptLegal(page);
  await logIn(page, LIN);
  await answerQuestionnaire(page, "小林");
  await allowCloudSync(page);
  await page.evaluate("Object.assign(window.phone.ring, { isInReach: true, answerMs: 30 })");
  await linkRing(page);
  await leave(page, "返回");

  await sleep(page, timeOf("06:40", 1), 432);
  await wakeAt(timeOf("07:20", 1));
  await page.getByText("7小时12分钟").first().waitFor();
  await press(page, "查看详细建议");
  await press(page, "加入 3 次尝试");
  await press(page, "好");
  await leave(page, "返回");

  // Three days without a network, the first two without a look at the phone: the ring remembers.
  await setOffline(true);
  await sleep(page, timeOf("06:40", 2), 180);
  await sleep(page, timeOf("08:10", 3), 388);
  await sleep(page, timeOf("06:50", 4), 428);
  await wakeAt(timeOf("07:20", 4));
  await page.getByText("7小时8分钟", { exact: true }).first().waitFor();
  await press(page, "查看详细建议");
  await press(page, "我的尝试");
  await page.getByText("已完成 · 已记录 3 / 3 晚").waitFor();

  await wakeAt(timeOf("20:30", 4));
  await openTab(page, "Velmo");
  await talk(page, "最近7天睡得怎么样");
  await page
    .getByText(/均分 76。平均睡眠时长 5h57m（4 晚）。/)
    .first()
    .waitFor();
  await page.getByText("6h28m").waitFor();

  await setOffline(false);
  await wakeAt(timeOf("21:00", 4));
  await expect
    .poll(() => JSON.stringify(server.store.list("domain")), { timeout: 20_000 })
    .toContain("最近7天睡得怎么样");
  const abroad = await newPhone(SIZES.small, "Europe/London");
  await abroad.wakeAt(timeOf("21:30", 4));
  await acceptLegal(abroad.page);
  await logIn(abroad.page, LIN);
  await abroad.page.getByText("下午好，小林").waitFor();
  await abroad.page.getByText("7小时8分钟", { exact: true }).first().waitFor();

  await press(abroad.page, "打开个人设置");
  await press(abroad.page, "账号与同步");
  await press(abroad.page, "注销账号");
  await press(abroad.page, "确认注销");
  await press(abroad.page, "确定注销");
  await press(abroad.page, "好");
  await abroad.page.getByLabel("手机号").waitFor();
  const left = ["user", "domain", "device", "energy", "ledger", "earned", "claim", "tasks", "push"];
  expect(left.flatMap((kind) => server.store.list(kind))).toEqual([]);
  expect(await abroad.page.evaluate('window.phone.storage.store.getItem("@velmo_sleep_nights")')).toBeNull();
});
