import { phone } from "@simulator/phone";

export function pulse(ms: number | readonly number[]): void {
  // A browser's pattern begins with a touch, not with a pause.
  const pattern = typeof ms === "number" ? [ms] : [0, ...ms];
  phone.pulses.push(...pattern.filter((length, index) => index % 2 === 0 && length > 0));
  navigator.vibrate?.(pattern);
}
