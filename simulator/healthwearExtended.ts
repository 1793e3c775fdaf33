/*
 * Settings, sports, upgrades and ECG records of the band, on the link and the state that its other
 * half shares with it. Operations that the band may refuse go through `take`, the others straight
 * through `answer`, and the upgrade runs by itself. Results are written to `band`, where the other
 * half finds them, such as a finished sport in its history.
 */
import { wait } from "@/core/async";
import type { HealthWearExtendedEvents, HealthWearExtendedModule } from "@/platform/healthwearModule.types";
import type { createEcg } from "./healthwearEcg";
import { createSdkEvents } from "./sdkEvents";

const UPGRADE_STEP_MS = 2000;

/** What the band was told last; it never tells it again. */
export interface HealthWearSettings {
  heartMonitor?: [isOn: boolean, everyMinutes: number];
  temperatureMonitor?: [isOn: boolean, everyMinutes: number];
  heartAlarm?: [isOn: boolean, bpm: number];
  spo2Alarm?: [isOn: boolean, percent: number];
  stepGoal: number;
}

interface Band {
  isInReach: boolean;
  settings: HealthWearSettings;
  workouts: { startTimeMs: number; steps: number; calories: number; durationSec: number }[];
  firmware: string;
  newFirmware: string;
  isForceOta: boolean;
  endsSilently: boolean;
  refuses: string[];
}

interface Insides {
  answer: <T>(name: string, make: () => T) => Promise<T>;
  begin: () => void;
  end: () => void;
  ecg: ReturnType<typeof createEcg>;
  calls: string[];
}

/** The second half of the band's SDK. */
export function createExtendedSdk(band: Band, { answer, begin, end, ecg, calls }: Insides): HealthWearExtendedModule {
  const of = createSdkEvents<HealthWearExtendedEvents>();
  // Set by `appRunMode` and read by `appRunModeEnd`, which needs it to reckon the duration.
  let sportSince = 0;

  // The name serves twice: whole as the name of the call, and its first word as the key in
  // `refuses`, so "setStepGoal" there refuses any goal. A refusal answers false and leaves the
  // band unchanged.
  const take = (name: string, act: () => void = () => {}) =>
    answer(name, () => {
      const isTaken = !band.refuses.includes(name.split(" ")[0] ?? "");
      if (isTaken) act();
      return isTaken;
    });
  const set =
    <Name extends Exclude<keyof HealthWearSettings, "stepGoal">>(operation: string, name: Name) =>
    (isOn: boolean, limit: number) =>
      take(`${operation} ${isOn} ${limit}`, () => {
        band.settings = { ...band.settings, [name]: [isOn, limit] };
      });

  return {
    setHeartMonitor: set("setHeartMonitor", "heartMonitor"),
    setTemperatureMonitor: set("setTemperatureMonitor", "temperatureMonitor"),
    setHeartAlarm: set("setHeartAlarm", "heartAlarm"),
    setSpo2Alarm: set("setSpo2Alarm", "spo2Alarm"),
    setStepGoal: (stepGoal) =>
      take(`setStepGoal ${stepGoal}`, () => {
        band.settings = { ...band.settings, stepGoal };
      }),
    findDevice: () => take("findDevice"),

    appRunMode: (_start, sport) =>
      take(`appRunMode ${sport}`, () => {
        sportSince = Date.now();
      }),
    appRunModeEnd: (sport) =>
      take(`appRunModeEnd ${sport}`, () => {
        const durationSec = Math.round((Date.now() - sportSince) / 1000);
        // A sport of 90 seconds gives 180 steps and 6 calories.
        const done = { steps: durationSec * 2, calories: Math.round(durationSec / 15), durationSec };
        band.workouts = [{ startTimeMs: sportSince, ...done }, ...band.workouts];
      }),

    isForceOta: () => answer("isForceOta", () => band.isForceOta),
    setOtaMode: (isOn) => answer(`setOtaMode ${isOn}`, () => null),
    /** It restarts in the middle, and comes back by itself. */
    async startOtaUpgrade(path) {
      calls.push(`startOtaUpgrade ${path}`);
      if (!path.endsWith(".bin")) throw new Error("固件包无法读取");
      for (const progress of [20, 60, 95]) {
        await wait(UPGRADE_STEP_MS);
        of("onOtaProgress").emit({ progress });
      }
      // The link breaks about 6 seconds after the start and comes back 2 seconds later. The
      // firmware changes in between, so the band already has the new version when it links again.
      // Out of reach it stays unlinked.
      end();
      await wait(UPGRADE_STEP_MS);
      band.firmware = band.newFirmware;
      band.isForceOta = false;
      if (band.isInReach) begin();
      // The call then never resolves and 100 is never told, although the upgrade is done; only the
      // new link and the firmware version show it.
      if (band.endsSilently) await new Promise(() => {});
      of("onOtaProgress").emit({ progress: 100 });
    },

    // Has to come before `getEcgAiDiagnosis`, which speaks of the record downloaded last. Before a
    // download, or after an index without a record, the diagnosis is null.
    downloadEcgRecord: (index) => answer(`downloadEcgRecord ${index}`, () => ecg.download(index)),
    getEcgAiDiagnosis: () => answer("getEcgAiDiagnosis", ecg.diagnose),
    addListener: (name, listener) => ({ remove: of(name).subscribe(listener) }),
  };
}
