import type { Locator, Page } from "playwright-core";
import { vi } from "vitest";

/** Raises the phone's keyboard over the lower half of the app, or puts it away. */
export const raiseKeyboard = (page: Page, isUp: boolean) =>
  page.evaluate((up) => {
    const { keyboard } = (window as unknown as { phone: { keyboard: { show(): void; hide(): void } } }).phone;
    if (up) keyboard.show();
    else keyboard.hide();
  }, isUp);

/** Waits until something can be touched where it stands; a text is read from its upper edge on. */
export const inSight = (locator: Locator, isRead = false) =>
  vi.waitUntil(
    () =>
      locator.evaluate((element, fromEdge) => {
        const { x, y, width, height } = element.getBoundingClientRect();
        const places = fromEdge ? [1, height / 2] : [height / 2];
        return places.every((down) => element.contains(document.elementFromPoint(x + width / 2, y + down)));
      }, isRead),
    { timeout: 5000 },
  );
