/*
 * Takes one account across two phones and one server: the first checks in and chats offline, then
 * reconnects, and the second logs in with the same number and must show it all.
 */
import { vi } from "vitest";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, allowCloudSync, answerQuestionnaire, checkIn, logIn, openTab, talk } from "./steps";

const ANNA = "13800138000";

journey("keeps a week without a network, and hands it to the next phone", async ({ newPhone, server }) => {
  const old = await newPhone();
  await acceptLegal(old.page);
  await logIn(old.page, ANNA);
  await answerQuestionnaire(old.page, "小夜");
  await allowCloudSync(old.page);

  await old.setOffline(true);
  // Check-ins on days 1, 4 and 7 make the 3 nights out of 7 that the last answer counts.
  for (const day of [1, 4, 7]) {
    await old.wakeAt(timeOf("07:30", day));
    await checkIn(old.page);
  }
  await old.wakeAt(timeOf("21:00", 7));
  await openTab(old.page, "Velmo");
  await talk(old.page, "山里没有信号，但是睡得很好");

  await old.setOffline(false);
  await old.restart();
  // Were the next phone to log in before the message reached the server, it could miss it.
  await vi.waitUntil(() => JSON.stringify(server.store.list("domain")).includes("山里没有信号"), { timeout: 20_000 });

  const next = await newPhone();
  await next.wakeAt(timeOf("21:30", 7));
  await acceptLegal(next.page);
  await logIn(next.page, ANNA);
  // This phone skips the questionnaire, so the nickname has to come from the first one's answers.
  await next.page.getByText("，小夜").waitFor();
  await openTab(next.page, "Velmo");
  await next.page.getByText("山里没有信号，但是睡得很好").waitFor();
  await talk(next.page, "最近7天怎么样");
  await next.page.getByText("过去 7 天有 3 晚记录。").first().waitFor();
});
