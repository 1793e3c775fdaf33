/*
 * Plays one guest's dream errand from end to end. In the evening a wish is written and Velmo is
 * sent off with it; after a jump to the next morning the envelope is opened, the letter read and
 * filed in the diary. The second half finds an envelope only because the first half sent Velmo
 * away, so the order is fixed.
 */
import { timeOf } from "./harness";
import { acceptLegal, answerQuestionnaire, enterAsGuest, openTab, press, write } from "./steps";
import { auditedWalk, enlargeTexts } from "./walk";

auditedWalk(
  "sends Velmo into a dream and opens her letter",
  async ({ page, hasLargeTexts, look, wakeAt }) => {
    await acceptLegal(page);
    await enterAsGuest(page);
    if (hasLargeTexts) await enlargeTexts(page);
    await answerQuestionnaire(page, "小夜");
    await openTab(page, "Velmo");
    await write(page, "派遣梦境替身");
    const wish = page.getByPlaceholder(/^比如：替我/);
    await wish.fill("去外婆家的院子里坐一会儿");
    await look("the wish");
    await press(page, "让Velmo替我入梦");
    await page.getByText("Velmo已替你入梦").first().waitFor();
    await look("the departure");

    // Counted from the run's day in Shanghai, so the 1 gives 07:40 tomorrow there, whatever the
    // machine's own zone.
    await wakeAt(timeOf("07:40", 1));
    await openTab(page, "Velmo");
    // Without exact, a longer sentence that contains these words would match too.
    await page.getByText("Velmo回来了", { exact: true }).waitFor();
    await look("the envelope");
    await press(page, "轻轻拆开");
    await look("the title");
    await press(page, "读全文");
    await page.getByText(/^可带走：/).waitFor();
    await look("the letter");
    await press(page, "记入梦日记");
    await page.getByRole("button", { name: "已记入日记" }).waitFor();
    await press(page, "查看夜游记录");
    // The conversation shows only the letter's first lines, and opens it.
    await page.getByRole("heading", { name: "夜游记录" }).waitFor();
  },
  { isLong: true },
);
