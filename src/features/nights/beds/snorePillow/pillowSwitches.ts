import { createSerialQueue, withTimeLimit } from "@/core/async";
import { asFlag } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import type { PillowState, PillowStreamMode } from "@/platform/pillowModule.types";
import { link } from "./pillowLink";

/** What a silent pillow is given before the next thing is said to it. */
const ANSWER_MS = 4000;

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
/** The SDK may have dropped the user's choice, and hasn't taken it again. */
let owesChoice = false;
let staysLinked = true;
let streamMode: PillowStreamMode = 1;

const asMode = (mode: number | undefined): PillowStreamMode => (mode === 2 ? 2 : 1);

export function noteSwitches({ autoInterventionEnabled, backgroundKeepAlive }: PillowState): void {
  intervenes = asFlag(autoInterventionEnabled) ?? intervenes;
  staysLinked = asFlag(backgroundKeepAlive) ?? staysLinked;
}

/** Choices reach the SDK one after another: one made while an older one goes back has the last word. */
const turns = createSerialQueue();

const tellChoice = (isOn: boolean) =>
  withTimeLimit(
    link.ask((pillow) => pillow.setAutoInterventionEnabled?.(isOn)),
    ANSWER_MS,
  );

async function putChoiceBack(): Promise<void> {
  intervenes = await wantsIntervention.load();
  await tellChoice(intervenes);
  owesChoice = false;
}

/** The SDK forgets the user's choice with each start. */
const restoreAutoIntervention = (): Promise<void> => turns.run(putChoiceBack);

// The link may have been lost in between, and the SDK may have found it again by itself.
link.onConnectionStateChange(({ connected }) => {
  if (connected && owesChoice) restoreAutoIntervention().catch(() => undefined);
});

/** How the app and the SDK use a pillow, whichever it is. */
export const pillowSwitches = {
  isAutoInterventionEnabled: () => intervenes,
  /** The user's choice, whether a pillow is linked or not. */
  isInterventionWanted: (): Promise<boolean> => wantsIntervention.load(),
  restoreAutoIntervention,
  /** Remembered once the SDK has taken it: a switch that failed must not turn itself later. */
  setAutoInterventionEnabled: (isOn: boolean): Promise<void> =>
    turns.run(async () => {
      await tellChoice(isOn);
      intervenes = isOn;
      await wantsIntervention.change(() => isOn);
    }),
  async getAutoInterventionEnabled(): Promise<boolean> {
    const told = await link.ask((pillow) => pillow.getAutoInterventionEnabled?.()).catch(() => undefined);
    noteSwitches({ autoInterventionEnabled: told });
    return intervenes;
  },
  /** Ends what the pillow does just now. The SDK ends the intervention with it: the user's choice goes back at once. */
  stopDeviceOutput: (): Promise<void> =>
    turns.run(async () => {
      owesChoice = true;
      const stop = link.ask((pillow) => pillow.stopDeviceOutput?.());
      await withTimeLimit(stop, ANSWER_MS).catch(() => undefined);
      await putChoiceBack();
    }),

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
