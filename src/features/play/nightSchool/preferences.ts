/*
 * Keeps the switches of the class as short texts on the phone, each in a stored state of its own
 * with a synchronous getter, a loader and a setter. Setters write "1" or "0", or an episode's
 * number, and the getters turn that text back into a boolean or a number. The synchronous getters
 * go by what is in memory, so `preloadNightSchoolDebugPrefs` has to finish before three of them
 * can be relied on to show what is stored.
 */
import { bareTexts } from "@/core/bareTexts";
import { asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";

/** Preferences belong to the phone and outlast its accounts. */
const preference = (name: string) =>
  createStoredState<string>({
    key: `@velmo_debug_${name}`,
    storage: bareTexts(kv),
    follows: "phone",
    empty: () => "",
    decode: asText,
    showsEarly: true,
  });

const ON = "1";
const set = (store: ReturnType<typeof preference>, isOn: boolean) => store.change(() => (isOn ? ON : "0"));

const alwaysOpen = preference("night_school_always_open");
export const isNightSchoolDebugAlwaysOpenSync = (): boolean => alwaysOpen.get() === ON;
export const loadNightSchoolDebugAlwaysOpen = async (): Promise<boolean> => (await alwaysOpen.load()) === ON;
export const setNightSchoolDebugAlwaysOpen = (isOn: boolean): Promise<boolean> => set(alwaysOpen, isOn);
/**
 * The wrapper calls the listener without arguments, so whoever subscribes reads the new value
 * through the getter.
 */
export const subscribeNightSchoolDebugAlwaysOpen = (listener: () => void) => alwaysOpen.subscribe(() => listener());

/** Off only where somebody switched it off. */
const isNotOff = (stored: string) => stored === "" || stored === ON;

/** The sixth episode as a lesson on one's own trend. */
const trendLesson = preference("night_school_ep6_lab");
export const isEpisode6LabEnabledSync = (): boolean => isNotOff(trendLesson.get());
export const loadEpisode6LabEnabled = async (): Promise<boolean> => isNotOff(await trendLesson.load());
export const setEpisode6LabEnabled = (isOn: boolean): Promise<boolean> => set(trendLesson, isOn);

/** Classes as experiments on one's own nights. */
const nightLab = preference("night_lab_enabled");
export const isNightLabEnabledSync = (): boolean => nightLab.get() === ON;
export const loadNightLabEnabled = async (): Promise<boolean> => (await nightLab.load()) === ON;
export const setNightLabEnabled = (isOn: boolean): Promise<boolean> => set(nightLab, isOn);

/** Dream quests in the place of the class. */
const dreamAcademy = preference("night_school_game");
export const isDreamAcademyEnabledSync = (): boolean => isNotOff(dreamAcademy.get());
export const loadDreamAcademyEnabled = async (): Promise<boolean> => isNotOff(await dreamAcademy.load());
export const setDreamAcademyEnabled = (isOn: boolean): Promise<boolean> => set(dreamAcademy, isOn);

const LAST_EPISODE = 7;

/** A number from 0, the prologue, to 7; null leaves the choice to the nights. */
function readEpisode(stored: string): number | null {
  // Text without a leading number parses to NaN, which fails both comparisons, so "x" gives null
  // just as "8" and "-1" do. What follows the digits is ignored: "3x" reads as 3.
  const episode = Number.parseInt(stored, 10);
  return episode >= 0 && episode <= LAST_EPISODE ? episode : null;
}

const forcedEpisode = preference("night_school_forced_episode");
export const getForcedNightSchoolEpisodeSync = (): number | null => readEpisode(forcedEpisode.get());
export const loadForcedNightSchoolEpisode = async (): Promise<number | null> => readEpisode(await forcedEpisode.load());
/**
 * The number is stored without a check of its range; the bounds apply when it is read, so a stored
 * 9 comes back as null.
 */
export const setForcedNightSchoolEpisode = (episode: number | null): Promise<boolean> =>
  forcedEpisode.change(() => (episode === null ? "" : String(episode)));
export const subscribeForcedNightSchoolEpisode = (listener: () => void) => forcedEpisode.subscribe(() => listener());

export function forcedNightSchoolEpisodeLabel(episode: number | null): string {
  if (episode === null) return "自动（跟睡眠晚数）";
  return episode === 0 ? "序章" : `第 ${episode} 集`;
}

/**
 * The three loads run side by side, and a failure of one rejects the whole call. The trend lesson
 * and the night lab are loaded through their own functions.
 */
export async function preloadNightSchoolDebugPrefs(): Promise<void> {
  await Promise.all([alwaysOpen.load(), forcedEpisode.load(), dreamAcademy.load()]);
}
