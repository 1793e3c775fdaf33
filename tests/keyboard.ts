import type { Locator, Page } from "playwright-core";
import { vi } from "vitest";

/** The phone's own, over the lower half of the app; or puts it away. */
export const raiseKeyboard = (page: Page, isUp: boolean) =>
  page.evaluate((up) => {
    const { keyboard } = (window as unknown as { phone: { keyboard: { show(): void; hide(): void } } }).phone;
    if (up) keyboard.show();
    else keyboard.hide();
  }, isUp);

/** Until it can be seen from its upper edge on, and touched where it stands. */
export const inSight = (locator: Locator) =>
  vi.waitUntil(
    () =>
      locator.evaluate((element) => {
        const { x, y, width, height } = element.getBoundingClientRect();
        return [1, height / 2].every((down) => element.contains(document.elementFromPoint(x + width / 2, y + down)));
      }),
    { timeout: 5000 },
  );
