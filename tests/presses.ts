import type { Locator, Page } from "playwright-core";
import { wait } from "@/core/async";

/** Who presses something sooner hasn't seen it: the app takes that for the second half of a double tap. */
const SEEN_MS = 450;
const BETWEEN_MS = 150;
/** A little further than a finger strays. */
const NEAR = 50;
/** With `TAP_TWICE=1` everything is pressed as many people do it. */
const isTwice = Boolean(process.env.TAP_TWICE);

/** A set clock tells when the app heard of a tap; the finger may have been there long before. */
const KEEP_TAPPED_TIME = `
  const { get } = Object.getOwnPropertyDescriptor(Event.prototype, "timeStamp");
  const keep = (tap) => Object.defineProperty(tap, "timeStamp", { value: get.call(tap) });
  for (const type of ["mousedown", "mouseup", "click"]) addEventListener(type, keep, true);
`;

let isHuman = false;

interface Place {
  x: number;
  y: number;
}
/** Where each phone was pressed last, and when. */
const pressed = new WeakMap<Page, Place & { at: number }>();

async function placeOf(button: Locator): Promise<Place> {
  const { x, y, width, height } = (await button.boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
}

/** Waits as long as a person would before he presses this: what came where he pressed last has to be seen first. */
async function look(button: Locator): Promise<Place> {
  const place = await placeOf(button);
  const last = pressed.get(button.page());
  if (!last) return place;
  const isNew = Math.hypot(place.x - last.x, place.y - last.y) < NEAR;
  await wait(isNew ? SEEN_MS : Math.max(0, last.at + SEEN_MS - Date.now()));
  return place;
}

/** A finger doesn't wait for the page between its taps, as the browser's own double click does. */
async function tapTwice(button: Locator): Promise<void> {
  const place = await placeOf(button);
  const finger = await button.page().context().newCDPSession(button.page());
  const began = Date.now();
  const tap = (after: number) =>
    Promise.all(
      (["mousePressed", "mouseReleased"] as const).map((type) =>
        finger.send("Input.dispatchMouseEvent", {
          type,
          ...place,
          button: "left",
          clickCount: 1,
          timestamp: (began + after) / 1000,
        }),
      ),
    );
  const first = tap(0);
  await wait(BETWEEN_MS);
  await Promise.all([first, tap(BETWEEN_MS)]);
  await finger.detach();
}

/** From the first page on, all presses of this process are people's. */
export async function pressLikePeople(page: Page): Promise<void> {
  await page.addInitScript(KEEP_TAPPED_TIME);
  if (isHuman) return;
  isHuman = true;
  const locators: Locator = Object.getPrototypeOf(page.locator("html"));
  const { click } = locators;
  locators.click = async function (options) {
    const tryToPress = () => click.call(this, { ...options, trial: true });
    await tryToPress();
    let place: Place;
    let last: unknown;
    // A dialog that came meanwhile was put away, by a press of its own.
    do {
      last = pressed.get(this.page());
      place = await look(this);
      await tryToPress();
    } while (pressed.get(this.page()) !== last);
    // The page may have scrolled meanwhile.
    await click.call(this, { ...options, trial: isTwice });
    if (isTwice) await tapTwice(this);
    pressed.set(this.page(), { ...place, at: Date.now() });
  };
}
