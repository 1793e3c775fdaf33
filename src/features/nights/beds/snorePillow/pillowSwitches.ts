import { asFlag } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import type { PillowState, PillowStreamMode } from "@/platform/pillowModule.types";
import { link } from "./pillowLink";

/** Whether the app itself has the pillow vibrate against snoring. Belongs to the phone. */
const wantsIntervention = createStoredState<boolean>({
  key: "@velmo/pillow_auto_intervention",
  storage: kv,
  follows: "phone",
  empty: () => false,
  decode: (stored) => stored === 1,
  encode: Number,
});

let intervenes = false;
let staysLinked = true;
let streamMode: PillowStreamMode = 1;

const asMode = (mode: number | undefined): PillowStreamMode => (mode === 2 ? 2 : 1);

export function noteSwitches({ autoInterventionEnabled, backgroundKeepAlive }: PillowState): void {
  intervenes = asFlag(autoInterventionEnabled) ?? intervenes;
  staysLinked = asFlag(backgroundKeepAlive) ?? staysLinked;
}

/** How the app and the SDK use a pillow, whichever it is. */
export const pillowSwitches = {
  isAutoInterventionEnabled: () => intervenes,
  /** The SDK forgets the user's choice with each start. */
  async restoreAutoIntervention(): Promise<void> {
    intervenes = await wantsIntervention.load();
    await link.ask((pillow) => pillow.setAutoInterventionEnabled?.(intervenes));
  },
  /** Remembered once the SDK has taken it: a switch that failed must not turn itself later. */
  async setAutoInterventionEnabled(isOn: boolean): Promise<void> {
    await link.ask((pillow) => pillow.setAutoInterventionEnabled?.(isOn));
    intervenes = isOn;
    await wantsIntervention.change(() => isOn);
  },
  async getAutoInterventionEnabled(): Promise<boolean> {
    const told = await link.ask((pillow) => pillow.getAutoInterventionEnabled?.()).catch(() => undefined);
    noteSwitches({ autoInterventionEnabled: told });
    return intervenes;
  },
  /** Whatever the pillow does now, and what the app would have it do. */
  async stopDeviceOutput(): Promise<void> {
    intervenes = false;
    await wantsIntervention.change(() => false);
    await link.ask((pillow) => pillow.stopDeviceOutput?.());
  },

  isBackgroundKeepAliveEnabled: () => staysLinked,
  async setBackgroundKeepAliveEnabled(isOn: boolean): Promise<void> {
    await link.ask((pillow) => pillow.setBackgroundKeepAliveEnabled?.(isOn));
    staysLinked = isOn;
  },
  async getBackgroundKeepAliveEnabled(): Promise<boolean> {
    const told = await link.ask((pillow) => pillow.getBackgroundKeepAliveEnabled?.()).catch(() => undefined);
    noteSwitches({ backgroundKeepAlive: told });
    return staysLinked;
  },

  getStreamMode: () => streamMode,
  /** Answers the mode that the pillow is in then. */
  async setStreamMode(mode: PillowStreamMode): Promise<PillowStreamMode> {
    streamMode = asMode((await link.ask((pillow) => pillow.setStreamMode?.(mode))) ?? mode);
    return streamMode;
  },
  async refreshStreamMode(): Promise<PillowStreamMode> {
    streamMode = asMode((await link.ask((pillow) => pillow.getStreamMode?.())) ?? streamMode);
    return streamMode;
  },
};
