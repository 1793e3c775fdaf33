import { journey } from "./journey";
import { acceptLegal, answerQuestionnaire, draftOf, logIn, openTab, talk, write } from "./steps";

const ANNA = "13800138000";

journey("keeps what was said and what was being typed when the session ends", async ({ newPhone, server }) => {
  const { page } = await newPhone();
  await acceptLegal(page);
  await logIn(page, ANNA);
  await answerQuestionnaire(page, "小夜");
  await openTab(page, "Velmo");
  await talk(page, "今天和妈妈吵架了");

  server.faults.add({ on: "POST /ai/.*", status: 401, delayMs: 1500, body: { error: "unauthorized" } });
  await write(page, "其实我知道她是担心我");
  await draftOf(page).fill("我想明天给她");
  await page.getByLabel("手机号").waitFor();

  server.faults.clear();
  await logIn(page, ANNA);
  await openTab(page, "Velmo");
  await page.getByText("今天和妈妈吵架了", { exact: true }).waitFor();
  await page.getByText("其实我知道她是担心我", { exact: true }).waitFor();
  await page.getByText("我想明天给她", { exact: true }).waitFor();
});
