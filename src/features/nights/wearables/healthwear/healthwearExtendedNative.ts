/*
 * Wraps the optional operations of the extended native module, so that callers needn't test
 * whether the module or one of its methods exists. Most calls pass through `ask`, which runs them
 * over the band's link; `command` narrows such an answer to a boolean. A missing operation gives
 * false, a default or an error, depending on the call. Starting an upgrade and listening to its
 * progress go to the module directly.
 */
import { healthwearExtendedModule } from "@/platform/healthwearModule";
import type { EcgStopReport, HealthWearExtendedModule, HealthWearSport } from "@/platform/healthwearModule.types";
import { link } from "./bandLink";

/** Asks over the link that the other half of the SDK holds. Undefined where this half or its operation is missing. */
const ask = <T>(call: (band: HealthWearExtendedModule) => Promise<T> | undefined): Promise<T | undefined> =>
  link.ask(async () => {
    // Looked up at each call, so no reference to the module is held between calls.
    const module = healthwearExtendedModule();
    return module ? call(module) : undefined;
  });

/** Whether the band took a command. */
const command = async (call: (band: HealthWearExtendedModule) => Promise<boolean> | undefined): Promise<boolean> =>
  (await ask(call)) === true;

/** The band's settings, sports, firmware and stored ECGs. */
export const healthwearExtendedNative = {
  // One method stands for the whole module here; the others may still be missing, which is why
  // each call below uses `?.`.
  isAvailable: (): boolean => typeof healthwearExtendedModule()?.setHeartMonitor === "function",

  // False means either that the band refused or that the operation is missing: `command` doesn't
  // tell these apart. A rejected call isn't caught and reaches the caller.
  setHeartMonitor: (isOn: boolean, everyMinutes: number) =>
    command((band) => band.setHeartMonitor?.(isOn, everyMinutes)),
  setTemperatureMonitor: (isOn: boolean, everyMinutes: number) =>
    command((band) => band.setTemperatureMonitor?.(isOn, everyMinutes)),
  setHeartAlarm: (isOn: boolean, bpm: number) => command((band) => band.setHeartAlarm?.(isOn, bpm)),
  setSpo2Alarm: (isOn: boolean, percent: number) => command((band) => band.setSpo2Alarm?.(isOn, percent)),
  setTemperatureAlarm: (isOn: boolean, celsius: number) => command((band) => band.setTemperatureAlarm?.(isOn, celsius)),
  setStepGoal: (steps: number) => command((band) => band.setStepGoal?.(steps)),
  setSleepGoal: (minutes: number) => command((band) => band.setSleepGoal?.(minutes)),
  setUserProfile: (profile: object) => command((band) => band.setUserProfile?.(profile)),
  findDevice: () => command((band) => band.findDevice?.()),
  async getMeasurementFunction(): Promise<{ code: number; bytes?: number[] }> {
    // A code of -1 stands for no answer at all as well as for an answer without a code.
    const { code = -1, bytes } = (await ask((band) => band.getMeasurementFunction?.())) ?? {};
    return { code, bytes };
  },
  async startBloodMeasurement(options: object = {}): Promise<unknown> {
    // The result is wrapped in an object, so that an operation that resolves to undefined still
    // differs from one that is missing. Only the latter leaves `told` undefined and throws.
    const told = await ask((band) => band.startBloodMeasurement?.(options).then((result) => ({ result })));
    if (!told) throw new Error("精准血压测量不可用");
    return told.result;
  },

  appRunMode: (sport: HealthWearSport) => command((band) => band.appRunMode?.(1, sport)),
  appRunModeEnd: (sport: HealthWearSport) => command((band) => band.appRunModeEnd?.(sport)),

  isForceOta: () => command((band) => band.isForceOta?.()),
  async setOtaMode(isOn: boolean): Promise<void> {
    // The band's answer is dropped: a refusal goes unnoticed here, and only a rejection reaches
    // the caller.
    await ask((band) => band.setOtaMode?.(isOn));
  },
  /** The upgrade outlives the link: the band restarts in the middle. */
  async startOtaUpgrade(path: string): Promise<void> {
    // Called without `ask`, so the link's handling of requests doesn't apply to it. No promise
    // means that the module or the method is missing.
    const upgrade = healthwearExtendedModule()?.startOtaUpgrade?.(path);
    if (!upgrade) throw new Error("OTA 不可用");
    await upgrade;
  },
  /** Per cent. Answers the release. */
  onOtaProgress(listener: (percent: number) => void): () => void {
    // An event without a progress counts as 0. Without the module nothing is subscribed, and the
    // release that is returned does nothing.
    const subscription = healthwearExtendedModule()?.addListener("onOtaProgress", (event) =>
      listener(event?.progress ?? 0),
    );
    return () => subscription?.remove();
  },

  /** A record by its place in `listEcgRecords`. */
  async downloadEcgRecord(index: number): Promise<{ samples: number[]; sampleCount: number }> {
    // A missing operation looks the same as an empty record: no samples and a count of 0.
    const { samples = [], sampleCount = 0 } = (await ask((band) => band.downloadEcgRecord?.(index))) ?? {};
    return { samples, sampleCount };
  },
  /** The diagnosis of the record that was downloaded last. */
  getEcgAiDiagnosis: async (): Promise<EcgStopReport> => (await ask((band) => band.getEcgAiDiagnosis?.())) ?? {},
  deleteEcgRecord: (record: number | string) => command((band) => band.deleteEcgRecord?.(record)),
};
