import { wait } from "@/core/async";
import type { Bluetooth } from "./bluetooth.types";

const LOOK_MS = 250;

/** Right after the start of the app, and while its user switches it on, Bluetooth takes a moment. */
export async function waitPoweredOn({ state }: Pick<Bluetooth, "state">, timeoutMs = 8000): Promise<void> {
  const endAt = Date.now() + timeoutMs;
  while ((await state().catch(() => "Unknown")) !== "PoweredOn") {
    if (Date.now() >= endAt) throw new Error("蓝牙未开启，请在系统设置中打开蓝牙");
    await wait(LOOK_MS);
  }
}
