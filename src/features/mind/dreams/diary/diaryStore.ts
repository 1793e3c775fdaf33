import { createEmitter } from "@/core/emitter";
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { byId, type MergeShape } from "@/features/user/sync/merge";
import { kv } from "@/platform/kv";
import type { DreamEntry } from "./types";

function readDream(stored: unknown): DreamEntry | undefined {
  const record = asRecord(stored);
  const [id, text] = [record?.id, record?.text].map(asText);
  if (!record || !id || text === undefined) return undefined;
  return {
    ...record,
    id,
    date: asText(record.date) ?? "",
    text,
    tags: asListOf(record.tags, asText) ?? [],
    mood: asText(record.mood) ?? "",
    imageUri: asText(record.imageUri),
    imageUris: asListOf(record.imageUris, asText),
    panelCaptions: asListOf(record.panelCaptions, asText),
  };
}
const readDiary = (stored: unknown) => asListOf(stored, readDream);

/** All that was dreamt, the newest first; for screens, through `useStored`. */
export const dreamDiary = createStoredState<readonly DreamEntry[]>({
  key: "@velmo_dreamDiary",
  storage: kv,
  follows: "account",
  syncDomain: "dream_diary",
  empty: () => [],
  decode: readDiary,
});

/** Dreams that Velmo dreamt in the user's place, and brought by letter, are none of his own. */
export const isOwnDream = ({ id }: Pick<DreamEntry, "id">): boolean => !id.startsWith("standin-");

export const picturesOf = ({ imageUris, imageUri }: DreamEntry): readonly string[] =>
  imageUris?.length ? imageUris : imageUri ? [imageUri] : [];

export const withPictures = (entry: DreamEntry, imageUris: readonly string[]): DreamEntry => ({
  ...entry,
  imageUri: imageUris[0],
  imageUris: [...imageUris],
});

const recordings = createEmitter<[DreamEntry]>();
/** Called once for each dream, when it is safely in the diary. */
export const subscribeRecordedDreams = recordings.subscribe;
/** The dreams that could not be stored at first. */
const unheard = new Set<string>();

function put(entry: DreamEntry) {
  return (diary: readonly DreamEntry[]) =>
    diary.some(({ id }) => id === entry.id)
      ? diary.map((other) => (other.id === entry.id ? entry : other))
      : [entry, ...diary];
}

/** An entry that is there already is replaced. Answers whether it is stored; on a full phone a second try may go well. */
export async function addDreamEntry(entry: DreamEntry): Promise<boolean> {
  const scope = captureMemoryScope();
  const diary = await dreamDiary.load();
  if (!isMemoryScopeCurrent(scope)) return false;
  if (!diary.some(({ id }) => id === entry.id)) unheard.add(entry.id);
  const isStored = await dreamDiary.change(put(entry));
  if (isStored && isMemoryScopeCurrent(scope) && unheard.delete(entry.id)) recordings.emit(entry);
  return isStored;
}

/** Ids hold the moment at which they were made. */
const madeAt = ({ id, date }: DreamEntry) => Number(/\d{13}/.exec(id)?.[0]) || Date.parse(date) || 0;

/** Dreams written on two phones stand together, each once. */
export const diaryShape: MergeShape<readonly DreamEntry[]> = byId(
  ({ id }) => id,
  (entries) => entries.sort((one, other) => madeAt(other) - madeAt(one)),
);

export async function applyDiaryFromSync(
  data: unknown,
  join: (local: readonly DreamEntry[], remote: readonly DreamEntry[]) => readonly DreamEntry[],
): Promise<void> {
  await dreamDiary.change((diary) => join(diary, readDiary(data) ?? []), { push: false });
}
