import { expect } from "vitest";
import { ARC, slash, type Way } from "./slash";
import { acceptLegal, enterAsGuest, leave, openTab, press } from "./steps";
import { auditedWalk, enlargeTexts } from "./walk";

const DOWN: Way = (part) => [0.5, 0.05 + 0.9 * part];
const FLICK: Way = (part) => [0.4 + 0.08 * part, 0.5];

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
    await slash(page, FLICK, 60);
    await slash(page, ARC, 3000);
    await slash(page, ARC, 120, "touchcancel");
    await page.getByText("手指划过立绘切开 · 每刀留下划痕").waitFor();
    for (const way of [ARC, DOWN, ARC, DOWN, ARC, DOWN, ARC, DOWN]) await slash(page, way, 120);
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
