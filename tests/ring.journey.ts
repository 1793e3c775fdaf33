import type { Page } from "playwright-core";
import { timeOf } from "./harness";
import { journey } from "./journey";
import { acceptLegal, enterAsGuest, linkRing, openTab, press } from "./steps";

type Ring = typeof import("../simulator/phone")["phone"]["ring"];

/** Steers the ring that lies beside the phone. */
const withRing = (page: Page, steer: (ring: Ring) => void) =>
  page.evaluate(`(${steer})(window.phone.ring)`) as Promise<unknown>;

journey("links a ring in the evening, and has its night in the morning", async ({ newPhone }) => {
  const { page, wakeAt } = await newPhone();
  await acceptLegal(page);
  await enterAsGuest(page);
  await press(page, "稍后再说");
  await withRing(page, (ring) => {
    ring.isInReach = true;
    ring.measureMs = 500;
  });
  await linkRing(page);
  await page.getByRole("button", { name: /^即时测量/ }).click();
  await press(page, "健康快照");
  await page
    .getByText(/^心率 \d+ · 血氧 \d+% · 体温 [\d.]+°C$/)
    .first()
    .waitFor();

  await wakeAt(timeOf("07:20", 1));
  await withRing(page, (ring) => ring.sleep());
  await press(page, "稍后再说");
  await openTab(page, "设备");
  await page.getByRole("button", { name: "打开Velmo智能戒指详情" }).click();
  await page.getByText("23:08 - 06:40 · 7小时20分钟").waitFor();
});
