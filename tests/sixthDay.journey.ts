import { expect } from "vitest";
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
  logIn,
  openTab,
  press,
  talk,
  write,
} from "./steps";

const NUMBER = "13800138000";
const DREAM = "外婆在井边叫我，井里全是星星";

journey(
  "has a guest's dream and letter on his second phone, once he has logged in on the sixth day",
  async ({ newPhone }) => {
    const { page, wakeAt } = await newPhone(SIZES.small);
    await acceptLegal(page);
    await enterAsGuest(page);
    await answerQuestionnaire(page, "小夜");
    await openTab(page, "Velmo");
    await write(page, "派遣梦境替身");
    await page.getByPlaceholder(/^比如：替我/).fill("去外婆家的院子里坐一会儿");
    await press(page, "让Velmo替我入梦");
    await page.getByText("Velmo已替你入梦").first().waitFor();

    await wakeAt(timeOf("07:40", 1));
    await checkIn(page, { mood: "还行" });
    await press(page, "展开Velmo的趣味玩法");
    await page.getByRole("button", { name: /^记梦/ }).click();
    await page.getByLabel("梦的内容").fill(DREAM);
    await press(page, "保存");
    await page.getByText("梦境已收录").waitFor();
    await openTab(page, "Velmo");
    await press(page, "轻轻拆开");
    await press(page, "读全文");
    const words = await page.getByText(/^Velmo对你说：/).innerText();
    expect(words).not.toContain("坐一会儿");

    await wakeAt(timeOf("19:00", 5));
    await press(page, "打开个人设置");
    await press(page, "账号与同步");
    await press(page, "登录或注册");
    await agree(page);
    await enterNumber(page, NUMBER);
    await page.getByText("，小夜").waitFor();
    await allowCloudSync(page);

    const other = await newPhone();
    await other.wakeAt(timeOf("08:00", 6));
    await acceptLegal(other.page);
    await logIn(other.page, NUMBER);
    await other.page
      .getByLabel(/最近一晚$/)
      .getByText("还行")
      .waitFor();
    await openTab(other.page, "Velmo");
    await other.page.getByText(words).waitFor();
    await talk(other.page, "解梦");
    await press(other.page, "打开解梦档案 · 梦境星图");
    await other.page.getByText(DREAM).first().waitFor();
  },
);
