import type { Page } from "playwright-core";
import { expect } from "vitest";
import { acceptLegal, enterAsGuest, leave, openTab, press } from "./steps";
import { auditedWalk, enlargeTexts } from "./walk";

type Way = (part: number) => readonly [x: number, y: number];

const STEPS = 12;
const ARC: Way = (part) => [0.15 + 0.7 * part, 0.3 + 0.45 * Math.sin(part * 3)];
const DOWN: Way = (part) => [0.5, 0.05 + 0.9 * part];
const FLICK: Way = (part) => [0.4 + 0.08 * part, 0.5];

/** A finger on the monster, as the browser tells it; the phone's clock stands between its steps. */
async function draw(page: Page, way: Way, ms: number, end = "touchend"): Promise<void> {
  await page.getByRole("button", { name: /划一刀$/ }).evaluate(
    (stage, { points, ms, end }) => {
      const { x: left, y: top, width } = stage.getBoundingClientRect();
      for (const [index, [x = 0, y = 0]] of points.entries()) {
        const isLast = index === points.length - 1;
        const place = { clientX: left + x * width, clientY: top + y * width };
        const touch = new Touch({ identifier: 1, target: stage, ...place, pageX: place.clientX, pageY: place.clientY });
        const type = isLast ? end : index ? "touchmove" : "touchstart";
        const event = new TouchEvent(type, { bubbles: true, changedTouches: [touch], touches: isLast ? [] : [touch] });
        Object.defineProperty(event, "timeStamp", { value: 1000 + (index * ms) / (points.length - 1) });
        stage.dispatchEvent(event);
      }
    },
    { points: Array.from({ length: STEPS }, (_, index) => way(index / (STEPS - 1))), ms, end },
  );
}

auditedWalk(
  "cuts a monster to pieces",
  async ({ page, look, hasLargeTexts }) => {
    await acceptLegal(page);
    await enterAsGuest(page);
    await page.getByLabel("昵称").waitFor();
    if (hasLargeTexts) await enlargeTexts(page);
    await press(page, "稍后再说");
    await openTab(page, "首页");
    await press(page, "展开Velmo的趣味玩法");
    const room = page.getByRole("button", { name: /^压力粉碎室/ });
    await room.click();
    await page.getByText("图鉴 · 选一只今晚的替身").waitFor();
    await look("monsters");
    await page.getByRole("button", { name: /^戳戳兽/ }).click();
    await page.getByRole("button", { name: /偏沉$/ }).click();
    await look("pressure before");
    await press(page, "进入粉碎室");
    await look("monster");

    const hits = page.getByText(/^切了 \d+ 刀/);
    await draw(page, FLICK, 60);
    await draw(page, ARC, 3000);
    await draw(page, ARC, 120, "touchcancel");
    await page.getByText("手指划过立绘切开 · 每刀留下划痕").waitFor();
    for (const way of [ARC, DOWN, ARC, DOWN, ARC, DOWN, ARC, DOWN]) await draw(page, way, 120);
    expect(await hits.innerText()).toContain("切了 8 刀");
    await look("monster in pieces");
    await press(page, "够了，先封存");
    await page.getByRole("button", { name: /有点沉$/ }).click();
    await look("pressure after");
    await press(page, "收下今晚奖励 +3 SE");
    await page.getByText("怪已封存，+3 SE").waitFor();
    await look("done");
    await leave(page, "离开粉碎室");
    await room.click();
    await page.getByText("今晚已做过一次。再来也行，奖励每晚只领一次。").waitFor();
    await leave(page, "关闭");
  },
  { isLong: true },
);
