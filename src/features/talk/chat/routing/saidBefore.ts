import { MINUTE_MS } from "@/core/time";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { TOGETHER } from "@/features/talk/safety/atStake";

/** How long what raised no alarm by itself may still belong to what is said next. */
const TOGETHER_MS = 30 * MINUTE_MS;
let lately: readonly { at: number; text: string; scope: number }[] = [];

/** What was said just before a message, and is remembered with it from now on. */
export function saidBefore(text: string): string[] {
  const at = Date.now();
  const recent = lately.filter((one) => Math.abs(at - one.at) < TOGETHER_MS && isMemoryScopeCurrent(one.scope));
  lately = [...recent, { at, text, scope: captureMemoryScope() }].slice(1 - TOGETHER);
  return recent.map((one) => one.text);
}

export function forgetSaidBefore(): void {
  lately = [];
}
