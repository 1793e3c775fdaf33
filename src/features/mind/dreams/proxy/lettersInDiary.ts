import { localClock } from "@/core/time";
import { generateStandinMerge } from "@/features/mind/ai/dreamProxy";
import { addDreamEntry, dreamDiary, isOwnDream } from "../diary/diaryStore";
import type { DreamEntry } from "../diary/types";
import { dreamInterprets } from "../interpret/interpretStore";
import { formatStandinReportMessage } from "./letterText";
import { findLinkedDream } from "./linkedDream";
import { awardStandinDiaryEnergy, awardStandinMergeEnergy } from "./rewards";
import { changeReport } from "./standinStore";
import type { StandinReport } from "./types";

const picturesOf = ({ imageUris, panelCaptions }: StandinReport) => ({
  imageUri: imageUris[0],
  imageUris,
  panelCaptions,
});

/** Puts a letter into the diary. One that lies there already is replaced, and earns nothing more. */
async function file(entry: DreamEntry, award: () => Promise<number>): Promise<boolean> {
  const isKnown = dreamDiary.get().some(({ id }) => id === entry.id);
  if (!(await addDreamEntry(entry))) return false;
  if (!isKnown) await award();
  return true;
}

/** Answers whether the letter stands in the diary. */
export async function saveStandinToDiary(letter: StandinReport): Promise<boolean> {
  await dreamDiary.load();
  const entry = {
    id: `standin-diary-${letter.id}`,
    date: localClock(letter.revealedAt).date,
    text: formatStandinReportMessage(letter),
    tags: ["#梦境来信", ...letter.keywords.slice(0, 3)],
    mood: letter.mood,
    ...picturesOf(letter),
  };
  if (!(await file(entry, () => awardStandinDiaryEnergy(letter)))) return false;
  await changeReport(letter.id, { mergedToDiary: true });
  return true;
}

/** The user's own dream that belongs to the letter: the one it is about, or else his newest. */
export async function findDreamToMerge({ linkedDreamId }: StandinReport) {
  const [diary] = await Promise.all([dreamDiary.load(), dreamInterprets.load()]);
  return (linkedDreamId ? findLinkedDream(linkedDreamId) : diary.find(isOwnDream)) ?? null;
}

/** Both dreams as one story; null when there is none to merge with, or no place for it. */
export async function mergeStandinWithUserDream(letter: StandinReport, isWanted = () => true): Promise<string | null> {
  const dream = await findDreamToMerge(letter);
  if (!dream) return null;
  const { text } = await generateStandinMerge(letter, dream);
  if (!isWanted()) return null;
  const entry = {
    id: `standin-merge-${letter.id}`,
    date: localClock().date,
    text,
    tags: ["#梦境合并", "#连续剧"],
    mood: letter.mood,
    ...picturesOf(letter),
  };
  if (!(await file(entry, () => awardStandinMergeEnergy(letter)))) return null;
  await changeReport(letter.id, { mergedToDiary: true, mergeText: text });
  return text;
}
