import type { Page } from "playwright-core";
import { expect } from "vitest";
import { auditPage } from "./audit";
import { type Phone, SIZES, type World } from "./harness";
import { journey } from "./journey";
import { press } from "./steps";

export interface Walk extends Phone, Pick<World, "server"> {
  page: Page;
  hasLargeTexts: boolean;
  /** Notes what is wrong on the screen that shows now. */
  look(screen: string): Promise<void>;
  /** Presses the button of this name, and looks: once the heading is there, where a page has to come first. */
  visit(button: string, heading?: string): Promise<void>;
}

/**
 * Walks on phones of both sizes, in both sizes of text, and wants each screen seen on the way without a fault. A long way
 * is only gone with the most room and with the least.
 */
export function auditedWalk(name: string, travel: (walk: Walk) => Promise<void>, { isLong = false } = {}): void {
  for (const [size, measures] of Object.entries(SIZES)) {
    for (const text of ["normal", "large"]) {
      if (isLong && (size === "normal") !== (text === "normal")) continue;
      journey(`${name}: ${size} phone, ${text} text`, async ({ newPhone, server }) => {
        const phone = await newPhone(measures);
        const { page } = phone;
        const faults: Record<string, string[]> = {};
        const look = async (screen: string) => {
          const found = await auditPage(page);
          if (found.length) faults[screen] = found;
        };
        const visit = async (button: string, heading?: string) => {
          await press(page, button);
          if (heading) await page.getByRole("heading", { name: heading, exact: true }).last().waitFor();
          await look(heading ?? button);
        };
        await travel({ ...phone, server, hasLargeTexts: text === "large", look, visit });
        expect(faults).toEqual({});
      });
    }
  }
}

/** Sets the largest texts, beginning at the questionnaire, which comes again when the app starts anew. */
export async function enlargeTexts(page: Page): Promise<void> {
  await press(page, "稍后再说");
  await press(page, "打开个人设置");
  await press(page, "显示与阅读");
  await page.getByRole("radio", { name: "特大" }).click();
  await page.getByRole("radio", { name: "加粗" }).click();
  await page.reload();
  await page.getByLabel("昵称").waitFor();
}
