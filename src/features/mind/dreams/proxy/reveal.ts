import { createLog } from "@/core/log";
import { generateVelmoSideNote } from "@/features/mind/ai/dreamProxy";
import type { CircadianPhase } from "@/features/mind/velmo/persona/types";
import { dreamDiary, picturesOf } from "../diary/diaryStore";
import { dreamInterprets } from "../interpret/interpretStore";
import { deleteDreamImages } from "../pictures/pictureFiles";
import { diceOf } from "./dice";
import { buildSideNoteContext } from "./personaArcs";
import { withLetter } from "./profileRules";
import { canRevealNow } from "./revealTimes";
import { awardStandinReadEnergy, awardStandinRevealEnergy, checkStandinAchievements } from "./rewards";
import { maybeGrantStandinSeed } from "./seedDrops";
import {
  changeReport,
  changeStandin,
  findReport,
  loadDreamStandin,
  MOST_REPORTS,
  patchMission,
  standinMissions,
  standinProfile,
  standinReports,
  updateStandinProfile,
} from "./standinStore";
import type { StandinMission, StandinReport } from "./types";
import { letterIdOf, type Tell, type WrittenLetter, writeLetter } from "./writeLetter";

const log = createLog("DreamStandin");

/** The missions whose letters are being written in this run of the app, and the letters whose reward is claimed. */
const atWork = new Set<string>();

/** After an account's end its missions are gone, and with them whatever is under way for them. */
const isKnown = (missionId: string) => standinMissions.get().some(({ id }) => id === missionId);

/** Removes the pictures of letters that made room for newer ones, unless the diary still shows them. */
async function dropPictures(letters: readonly StandinReport[]): Promise<void> {
  if (!letters.length || !dreamDiary.isLoaded()) return;
  const shown = new Set(dreamDiary.get().flatMap(picturesOf));
  const unseen = letters.filter(({ imageUris }) => !imageUris.some((uri) => shown.has(uri)));
  await deleteDreamImages(unseen.map(({ missionId }) => missionId)).catch(() => undefined);
}

/** Letter, mission and profile are written in one: before this the dream is told anew, after it never again. */
async function keepLetter(mission: StandinMission, written: WrittenLetter | null): Promise<StandinReport | undefined> {
  const id = letterIdOf(mission);
  // Another phone may have brought the letter meanwhile.
  const known = findReport(id);
  const letter = known ?? written?.letter;
  if (!letter || !isKnown(mission.id)) return undefined;
  const { isRareEvent, branchChoices: branchPrompt } = letter;
  const status = branchPrompt ? "choice_pending" : "revealed";
  const missions = patchMission(mission.id, { status, isRareEvent, branchPrompt });
  if (known || !written) await changeStandin({ missions });
  else {
    const older = standinReports.get();
    const isKept = await changeStandin({
      profile: (profile) => withLetter(profile, { ...letter, keywords: written.keywords }, letter.revealedAt),
      reports: (reports) => [letter, ...reports],
      missions,
    });
    if (isKept) await dropPictures(older.slice(MOST_REPORTS - 1));
  }
  return findReport(id);
}

/** Claims what the letter earns. Whatever is cut off here is claimed again, and credited once. */
async function reward(letter: StandinReport, profile = standinProfile.get()): Promise<void> {
  if (letter.isRewarded !== false || atWork.has(letter.id)) return;
  atWork.add(letter.id);
  try {
    await awardStandinRevealEnergy(letter);
    if (!findReport(letter.id)) return;
    await checkStandinAchievements(profile);
    await awardStandinReadEnergy(letter);
    if (findReport(letter.id)) await changeReport(letter.id, { isRewarded: true });
  } catch (failure) {
    log.warn("奖励未完成:", failure);
  } finally {
    atWork.delete(letter.id);
  }
}

async function noteHabits(mission: StandinMission, seasonTag: string): Promise<void> {
  const context = buildSideNoteContext(seasonTag);
  const note = await generateVelmoSideNote(context).catch((failure) => {
    log.warn("侧写 AI 失败，使用规则版:", failure);
    return { text: context.ruleBasedNote };
  });
  if (isKnown(mission.id)) await updateStandinProfile({ lastSideNote: note.text, lastSideNoteUpdatedAt: Date.now() });
}

async function addSeed({ letter, keywords }: WrittenLetter, isWanted: () => boolean): Promise<WrittenLetter> {
  if (!isWanted()) return { letter, keywords };
  const { id: reportId, isRareEvent, keepsakeId, item } = letter;
  const rng = diceOf(reportId);
  const seed = await maybeGrantStandinSeed({ reportId, isRareEvent, keepsakeId, item, rng }, isWanted).catch(
    (failure) => {
      log.warn("garden seed drop failed:", failure);
      return null;
    },
  );
  return { letter: { ...letter, gardenSeedId: seed?.seedId, gardenSeedName: seed?.seedName }, keywords };
}

/**
 * Brings Velmo back with her letter; null when that is no longer wanted. Wherever the app ends, the next start goes on so
 * that there is one letter, and one reward for it.
 */
export async function generateAndRevealReport(
  mission: StandinMission,
  tell: Tell = () => {},
  phase: CircadianPhase,
): Promise<StandinReport | null> {
  const { id } = mission;
  const isWanted = () => isKnown(id) && !findReport(letterIdOf(mission));
  atWork.add(id);
  try {
    // That the letter is being written is only shown: who reads this from the phone's storage finds nobody at work.
    void standinMissions.change(patchMission(id, { status: "generating" }), { push: false, waits: true });
    await Promise.all([dreamDiary.load(), dreamInterprets.load()]);
    const written = isWanted() ? await writeLetter(mission, phase, tell, isWanted) : null;
    const whole = written && (await addSeed(written, isWanted));
    const before = standinProfile.get();
    const letter = await keepLetter(mission, whole);
    if (!letter) return null;
    await reward(letter, before);
    tell("Velmo正在写侧写…");
    await noteHabits(mission, letter.seasonTag);
    return findReport(letter.id) ?? null;
  } finally {
    atWork.delete(id);
    const isLeft = standinMissions.get().some((other) => other.id === id && other.status === "generating");
    if (isLeft) void standinMissions.change(patchMission(id, { status: "dispatched" }), { push: false, waits: true });
  }
}

/** Writes the letter that is due, one at a time. What an earlier one still has to earn comes first. */
export async function tryRevealPendingReports(phase: CircadianPhase, tell?: Tell): Promise<StandinReport | null> {
  if (!(await loadDreamStandin())) return null;
  const missions = standinMissions.get();
  if (missions.some(({ id }) => atWork.has(id))) return null;
  const due = missions.find((mission) => mission.status === "dispatched" && canRevealNow(mission, phase));
  for (const letter of standinReports.get()) void reward(letter);
  return due ? generateAndRevealReport(due, tell, phase) : null;
}
