import { phone } from "@simulator/phone";

export function pulse(ms: number): void {
  phone.pulses.push(ms);
  navigator.vibrate?.(ms);
}
