/*
 * Copies text to the simulated phone and, where possible, the browser.
 */
import { phone } from "@simulator/phone";

export async function copyText(text: string): Promise<void> {
  phone.clipboard = text;
  // The browser may lack a clipboard or refuse the write; neither fails the copy.
  await navigator.clipboard?.writeText(text).catch(() => undefined);
}
