/*
 * Finds what would make a screen hard to use by ear, by finger or with large texts. auditPage lets
 * the page come to rest, then runs findFaults inside it and returns the faults as readable texts.
 * Only the window on top is examined, or the whole body when no dialog is open. An empty list
 * means that none of these checks found anything.
 */
import type { Page } from "playwright-core";

const SMALLEST = 44;
const MOVING_MS = 400;

/** Runs in the page: every fault of the controls and texts that a person can reach now. */
function findFaults(smallest: number): string[] {
  // These constants stand inside because the function is sent to the page as text and sees nothing
  // of this file. That is also why the smallest size comes as an argument.
  const CONTROLS =
    "a, button, input, textarea, [role=button], [role=link], [role=tab], [role=radio], [role=checkbox], [role=switch], [tabindex='0']";
  // Forgives rounding: with a smallest size of 44, a button 43 wide passes and one of 42.9
  // doesn't.
  const TOLERANCE = 1;
  /** A drawing as wide as this shows something, or is there for its beauty. */
  const CHART = 100;
  const faults: string[] = [];
  const dialogs = [...document.querySelectorAll("[role=dialog], [role=alertdialog]")].filter(
    (dialog) => dialog.getBoundingClientRect().height > 0,
  );
  // The last visible dialog in the document counts as the one on top, and what lies beneath it is
  // left out.
  const root = dialogs.at(-1) ?? document.body;

  const isReachable = (element: Element) =>
    !element.closest("[aria-hidden=true]") &&
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  // Text beyond the edge is no fault if some parent really scrolls sideways, which takes both the
  // style and content wider than the parent.
  const isScrolledSideways = (element: Element): boolean => {
    for (let parent = element.parentElement; parent; parent = parent.parentElement) {
      const { overflowX } = getComputedStyle(parent);
      if ((overflowX === "auto" || overflowX === "scroll") && parent.scrollWidth > parent.clientWidth) return true;
    }
    return false;
  };
  // An empty aria-label hides the element's text here, because ?? passes over only a missing one.
  // The name then comes from the field's label, if it has one.
  const nameOf = (element: Element) =>
    (element.getAttribute("aria-label") ?? element.textContent ?? "").trim() ||
    (element as HTMLInputElement).labels?.[0]?.textContent ||
    "";

  const isTitled = root.hasAttribute("aria-label") || [...root.querySelectorAll("h1")].some(isReachable);
  if (root !== document.body && !isTitled) faults.push("no title");
  let place = "";
  const namesakes = new Map<string, number>();
  // Elements come in the order of the document, so place holds the nearest heading before each
  // control.
  for (const control of root.querySelectorAll(`h1, ${CONTROLS}`)) {
    if (!isReachable(control)) continue;
    if (control.matches("h1")) {
      place = control.textContent ?? "";
      continue;
    }
    // A control inside a label is measured by the label, since a tap anywhere on that reaches it.
    const { width, height } = (control.closest("label") ?? control).getBoundingClientRect();
    if (!width || !height) continue;
    const name = nameOf(control).slice(0, 30);
    const hasRole = control.hasAttribute("role") || control.matches("a, button, input, textarea");
    if (!hasRole) faults.push(`no role: "${name}"`);
    if (!name) faults.push(`no name: ${control.outerHTML.slice(0, 120)}`);
    const group = control.closest("[role=group], [role=radiogroup]")?.getAttribute("aria-label");
    // Namesakes count only under the same heading, in the same group and with the same role: a 删除
    // under each of three headings is no fault.
    const whole = [place, group, control.role, nameOf(control)].join(" > ");
    const count = (namesakes.get(whole) ?? 0) + 1;
    namesakes.set(whole, count);
    // Two buttons of one name may well do the same, and those of a conversation follow their messages.
    if (count === 3 && root !== document.body) faults.push(`several of one name: "${whole}"`);
    if (width < smallest - TOLERANCE || height < smallest - TOLERANCE)
      faults.push(`small: "${name}" ${Math.round(width)} x ${Math.round(height)}`);
  }

  // Each selector finds elements that lack the attribute in its :not(), and the words beside it
  // become the fault.
  const SILENT = {
    "[role=img]:not([aria-label])": "picture without words",
    "[aria-pressed]:not([aria-selected])": "choice that phones don't tell",
    "[role=status]:not([aria-live]), [role=alert]:not([aria-live])": "news that phones don't tell",
  };
  for (const [kind, fault] of Object.entries(SILENT))
    for (const element of root.querySelectorAll(kind))
      if (isReachable(element)) faults.push(`${fault}: ${element.outerHTML.slice(0, 120)}`);
  for (const drawing of root.querySelectorAll("svg")) {
    // Drawings narrower than 100 pass as icons. Wider ones have to lie in a picture with role=img
    // or in a control, or be hidden.
    const isIcon = drawing.getBoundingClientRect().width < CHART;
    if (!isIcon && isReachable(drawing) && !drawing.closest(`[role=img], ${CONTROLS}`))
      faults.push(`neither told nor hidden: ${drawing.parentElement?.outerHTML.slice(0, 120)}`);
  }

  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode.textContent?.trim();
    const box = texts.currentNode.parentElement;
    if (!text || !box || !isReachable(box)) continue;
    // Measures the text itself, as its box can be wider than the words or narrower than what flows
    // out of it.
    const range = document.createRange();
    range.selectNodeContents(texts.currentNode);
    const { left, right, width } = range.getBoundingClientRect();
    if (!width) continue;
    // Only a box that doesn't let its content flow out can cut it off. More than one pixel has to
    // be missing, in width or height.
    const isCut =
      getComputedStyle(box).overflow !== "visible" &&
      (box.scrollWidth > box.clientWidth + TOLERANCE || box.scrollHeight > box.clientHeight + TOLERANCE);
    if (isCut) faults.push(`cut off: "${text.slice(0, 30)}"`);
    else if ((left < -TOLERANCE || right > innerWidth + TOLERANCE) && !isScrolledSideways(box))
      faults.push(`outside of the screen: "${text.slice(0, 30)}"`);
  }
  // The same fault in several places is told once.
  return [...new Set(faults)];
}

/** Waits until something stands there and nothing slides or fades any more. */
async function settle(page: Page): Promise<void> {
  // Animations that repeat forever are left out, or a page with one would never count as settled.
  // At least one visible button or tab is asked for, so an empty page doesn't pass as calm.
  await page.waitForFunction(() => {
    const isMoving = document
      .getAnimations()
      .some(({ playState, effect }) => playState === "running" && effect?.getComputedTiming().iterations !== Infinity);
    const controls = [...document.querySelectorAll("[role=button], [role=tab]")];
    return !isMoving && controls.some((control) => control.checkVisibility({ opacityProperty: true }));
  });
}

export async function auditPage(page: Page): Promise<string[]> {
  // First the page's own clock runs 400 ms, for what is moved by timers. Then settle waits for the
  // animations that the browser runs itself.
  await page.clock.runFor(MOVING_MS);
  await settle(page);
  return page.evaluate(findFaults, SMALLEST);
}
