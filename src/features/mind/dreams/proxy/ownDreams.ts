import { createEmitter } from "@/core/emitter";
import { keepsQuiet } from "@/core/quiet";
import { pickOne } from "@/core/random";
import { DAY_MS, utcDate } from "@/core/time";
import type { CircadianPhase } from "@/features/mind/velmo/persona/types";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { createStandinDispatch } from "./dispatch";
import {
  getActiveStandinMission,
  getTopImageryList,
  loadDreamStandin,
  standinMissions,
  standinProfile,
  standinReports,
  updateStandinProfile,
} from "./standinStore";
import type { StandinMission, StandinProfile } from "./types";

const WISHES = [
  "沿着上次梦里的路继续走下去",
  "去看看那座还没打开的门",
  "找回遗落在梦里的那束光",
  "替你把没说完的话说完",
];
const LEAST_DAYS = 2;
const LAZY_BED_MINUTES = 8;
export const getLazyBedThresholdMinutes = (): number => LAZY_BED_MINUTES;

const lyingIn = createEmitter<[minutes: number]>();
/** How long the user has stayed in bed for his pleasure; told once he has for long enough. */
export const tellLyingIn = lyingIn.emit;
export const subscribeLyingIn = lyingIn.subscribe;

/** Whether Velmo may dream by herself: she has dreamt for the user before, and isn't in a dream now. */
const isFree = async () =>
  (await loadDreamStandin()) && !keepsQuiet() && !getActiveStandinMission() && standinProfile.get().totalDispatches > 0;

/** Whether this is the day's first look, which is the only one, whatever comes of it. */
async function isFirstToday(field: "lastAutonomousCheckDate" | "lastLazyBedEpisodeDate"): Promise<boolean> {
  const today = utcDate();
  if (standinProfile.get()[field] === today) return false;
  const mark: Partial<StandinProfile> = { [field]: today };
  return updateStandinProfile(mark);
}

/** Her newest dream, for the next to go on from. */
function lastDream() {
  const letter = standinReports.get()[0];
  const persona = standinMissions.get().find(({ id }) => id === letter?.missionId)?.persona;
  const origin = { isAutonomous: true, isContinuation: letter !== undefined, continuationOfId: letter?.missionId };
  return { letter, persona, origin };
}

/** The days since a date, also since one that a wrong clock set in the future. */
const daysSince = (date: string) => (date ? Math.floor(Math.abs(Date.now() - Date.parse(date)) / DAY_MS) : 99);

/** After some days without a wish Velmo dreams on by herself. */
export async function maybeCreateAutonomousMission(phase: CircadianPhase): Promise<StandinMission | null> {
  if (phase !== "guarding" && phase !== "standing_watch") return null;
  if (!(await isFree()) || !(await isFirstToday("lastAutonomousCheckDate"))) return null;
  if (daysSince(standinProfile.get().lastDispatchDate) < LEAST_DAYS) return null;
  const { letter, persona = "adventurer", origin } = lastDream();
  const [image] = getTopImageryList(1);
  const wish = letter ? `沿着「${letter.title}」的路继续走` : pickOne(WISHES);
  const { mission } = await createStandinDispatch({
    ...origin,
    wish: image ? `${wish}，留意${image.keyword}` : wish,
    persona,
    risk: "curious",
    source: "autonomous",
  });
  return mission ?? null;
}

/** Under a plan that asks the user to get up, nothing rewards lying in. */
const isLyingInBlocked = () => planBlocksNow("weekendSleepInAdvice");

/** Whether lying in may bring an episode more: only then it is promised. */
export const mayLyingInBringMore = (): boolean =>
  standinProfile.get().totalDispatches > 0 && !isLyingInBlocked() && !keepsQuiet();

/** Whoever lies in gets an episode more. */
export async function maybeCreateLazyBedEpisode(minutes: number): Promise<StandinMission | null> {
  if (minutes < LAZY_BED_MINUTES || isLyingInBlocked()) return null;
  if (!(await isFree()) || !(await isFirstToday("lastLazyBedEpisodeDate"))) return null;
  const { letter, origin } = lastDream();
  const { mission } = await createStandinDispatch({
    ...origin,
    wish: letter ? `趁你赖床的工夫，沿着「${letter.title}」往后铺一铺` : "赖床的这一小会儿，替我把梦往后铺一铺",
    persona: "cat",
    risk: "calm",
    source: "lazy_bed",
    bedtimeClosing: "别催我起来，让梦多留一会儿",
  });
  return mission ?? null;
}
