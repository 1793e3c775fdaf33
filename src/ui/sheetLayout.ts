/** How a bottom sheet divides the window; worked out on every draw. */
export interface SheetQuestion {
  windowHeight: number;
  screenHeight: number;
  keyboardHeight: number;
  keyboardAvoiding: boolean;
  readingScale: number;
  maxHeight: number | string;
  scrollable: boolean;
  hasFooter: boolean;
  topBlockHeight: number;
  /** 0 until measured. */
  footerHeight: number;
}

export interface SheetLayout {
  /** Empty room under the panel, where the keyboard stands. */
  spacer: number;
  panelMaxHeight: number;
  /**
   * Never below 120, even where the panel has less to give.
   */
  bodyMaxHeight: number;
  headingInset: boolean;
  footerInline: boolean;
}

const DEFAULT_SHARE = 0.92;
const UNMEASURED_FOOTER = 88;
const LEAST_BODY = 120;

/**
 * A text without a percent sign, or one that gives no positive number, falls back on 92%; "120%"
 * is cut to the whole window.
 */
function heightShare(text: string): number {
  const percent = text.trim().endsWith("%") ? Number.parseFloat(text) : 0;
  return percent > 0 ? Math.min(1, percent / 100) : DEFAULT_SHARE;
}

export function layoutSheet(question: SheetQuestion): SheetLayout {
  const { windowHeight, screenHeight, keyboardHeight, keyboardAvoiding, readingScale, maxHeight, scrollable } =
    question;
  // Some phones shrink the window above the keyboard by themselves.
  const isShrunk = keyboardAvoiding && keyboardHeight > 80 && windowHeight <= screenHeight - keyboardHeight + 120;
  // A window of 500 on a screen of 800 with a keyboard of 300 is within 620, so it has shrunk
  // already and gets no spacer. A second lift would take the keyboard's height twice.
  const spacer = keyboardAvoiding && !isShrunk ? keyboardHeight : 0;
  const available = Math.max(1, windowHeight - spacer);
  const panelMaxHeight =
    typeof maxHeight === "number" ? Math.min(maxHeight, available) : available * heightShare(maxHeight);
  // Only a scrolling body can take the footer in; a fixed one keeps it outside at any text size.
  const footerInline = scrollable && question.hasFooter && (available < 400 || readingScale >= 1.7);
  // A footer that scrolls with the body needs no room beside it.
  const footerRoom = question.hasFooter && !footerInline ? question.footerHeight || UNMEASURED_FOOTER : 0;
  return {
    spacer,
    panelMaxHeight,
    bodyMaxHeight: Math.max(LEAST_BODY, panelMaxHeight - question.topBlockHeight - footerRoom),
    headingInset: scrollable && (readingScale >= 1.3 || available < 460),
    footerInline,
  };
}
