/*
 * Puts the control sheet on top of the device phone and catches what the user would be told.
 * Toasts and dialog titles gather in `told`, while `buttons` holds those of the latest dialog for
 * `press`. The clock and both mocks are set before `startPhone`, because its imports must already
 * meet them; its module reset leaves the mocks registered.
 */
import { vi } from "vitest";
import type { DeviceControlIntent } from "@/features/pages/devices/control/types";
import type { AlertButton } from "@/platform/alert.types";
import { type RING, startPhone } from "./devicePhone";

/**
 * Also lets promises run between the timers, which the synchronous variant would not.
 */
export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** The device store's phone with the control sheet on it, on a clock that only the test moves. */
export async function openPhone() {
  vi.useFakeTimers({ now: new Date("2026-06-08T21:00:00+08:00") });
  const told: string[] = [];
  let buttons: AlertButton[] = [];
  vi.doMock("@/ui/Toast", () => ({ showToast: (text: string) => told.push(text) }));
  vi.doMock("@/platform/alert", () => ({
    alert(title: string, _text?: string, offered: AlertButton[] = []) {
      told.push(`[${title}]`);
      buttons = offered;
    },
  }));
  const phone = await startPhone();
  const [{ actions, openSheet }, { getSheet }, setups, registry, { phone: simulated }] = await Promise.all([
    import("@/features/pages/devices/control/control"),
    import("@/features/pages/devices/control/sheet"),
    import("@/features/pages/devices/control/setups"),
    import("@/features/nights/deviceCore/registry"),
    import("@simulator/phone"),
  ]);

  // Does nothing until a sheet is open; from then on `show` closes the former sheet before it
  // opens the next.
  let close = () => {};
  const show = (intent: DeviceControlIntent) => {
    close();
    close = openSheet(intent);
  };
  return {
    ...{ ...phone, ...setups, ...registry, simulated, actions },
    sheet: getSheet,
    close: () => close(),
    async open(device: typeof RING, ms = 8000) {
      show({ mode: "device", requestId: 1, ...device });
      await pass(ms);
    },
    async openWizard() {
      show({ mode: "scan" });
      await pass(10);
    },
    /** Toasts, and the titles of dialogs, since the last look. */
    news: () => told.splice(0),
    // Does nothing when the latest dialog has no button with this text.
    press: (text: string) => buttons.find((button) => button.text === text)?.onPress?.(),
    /** What the page says of the link. */
    page() {
      const { connected, linkReady, linkProblem } = getSheet();
      // A lost connection outweighs the rest: a problem is told only while connected and not yet
      // ready.
      if (!connected) return "closed";
      return linkReady ? "ready" : (linkProblem ?? "waiting");
    },
  };
}
