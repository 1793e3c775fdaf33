import { dreamDiary as sharedDiary } from "@/features/mind/velmo/content/sharedLists";
import type { DreamEntry, DreamImageFrequency } from "../diary/types";
import type { DreamInterpretProfile } from "../interpret/types";

// TODO(dreams): all of this comes from ../diary/diaryStore, ../diary/echo, ../diary/motifs, ../pictures/pictureFiles and
// ../interpret/interpretStore, under the same names. Until then dreams last as long as the app runs, pictures stay where
// they were painted, and no dream has motifs.

const still = { isLoaded: () => true, subscribe: () => () => {} };

export const dreamDiary = {
  ...still,
  load: async (): Promise<readonly DreamEntry[]> => sharedDiary,
  get: (): readonly DreamEntry[] => sharedDiary,
};

export const isOwnDream = ({ id }: Pick<DreamEntry, "id">): boolean => !id.startsWith("standin-");

export async function addDreamEntry(entry: DreamEntry): Promise<boolean> {
  const index = sharedDiary.findIndex(({ id }) => id === entry.id);
  if (index < 0) sharedDiary.unshift(entry);
  else sharedDiary[index] = entry;
  return true;
}

export const persistDreamImageUris = async (uris: readonly string[], _entryId: string): Promise<string[]> => [...uris];

type Told = Pick<DreamEntry, "text" | "tags">;
export const IMAGE_NAMES: Readonly<Record<string, string>> = {};
export const extractDreamImages = (_dream: Told): readonly string[] => [];
export const getImageFrequencies = (_entries: readonly DreamEntry[]): DreamImageFrequency[] => [];
export const getWeeklyDreamEcho = (_week: readonly DreamEntry[]): string | null => null;
export const recentDreams = (entries: readonly DreamEntry[]): DreamEntry[] => [...entries];
export const dreamDate = ({ date }: Pick<DreamEntry, "id" | "date">): string => date;

const NO_INTERPRETS: DreamInterpretProfile = { sessions: [], unlockedMotifs: {}, totalInterprets: 0 };
export const dreamInterprets = {
  ...still,
  load: async () => NO_INTERPRETS,
  get: () => NO_INTERPRETS,
};
