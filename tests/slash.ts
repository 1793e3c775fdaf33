import type { Page } from "playwright-core";

/** From 0 to 1 on the way: where the finger is, as parts of the monster's place. */
export type Way = (part: number) => readonly [x: number, y: number];

const STEPS = 12;
export const ARC: Way = (part) => [0.15 + 0.7 * part, 0.3 + 0.45 * Math.sin(part * 3)];

/** A finger on the monster, as the browser tells it; the phone's clock stands between its steps. */
export async function slash(page: Page, way: Way, ms: number, end = "touchend"): Promise<void> {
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
