import { randomBase36 } from "@/core/ids";
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { localClock } from "@/core/time";
import { addDreamEntry, dreamDiary, picturesOf, withPictures } from "@/features/mind/dreams/diary/diaryStore";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { kv } from "@/platform/kv";

const PAUSE_MS = 400;

/** The dream that is being written down. */
export interface Recording {
  /** The id of the dream's entry in the diary; "" before the first word. */
  readonly id: string;
  readonly text: string;
  readonly mood: string;
  readonly tags: readonly string[];
  /** The day on which the dream came into the diary, which takes in what is written from then on; "" before. */
  readonly filedOn: string;
}

const BLANK: Recording = { id: "", text: "", mood: "平静", tags: [], filedOn: "" };

function readRecording(stored: unknown): Recording | undefined {
  const record = asRecord(stored);
  return (
    record && {
      id: asText(record.id) ?? "",
      text: asText(record.text) ?? "",
      mood: asText(record.mood) ?? BLANK.mood,
      tags: asListOf(record.tags, asText) ?? [],
      filedOn: asText(record.filedOn) ?? "",
    }
  );
}

/**
 * It lives apart from the page: neither a touch beside the sheet nor an app that is closed in the middle of a sentence takes
 * a word with it.
 */
export const recording = createStoredState<Recording>({
  key: "@velmo_dream_recording_v1",
  storage: kv,
  follows: "account",
  showsEarly: true,
  empty: () => BLANK,
  decode: readRecording,
});
let pause: ReturnType<typeof setTimeout> | undefined;

export const keepRecording = () => void recording.change((current) => current);

export const newDreamId = () => `dream_${Date.now()}_${randomBase36(6)}`;
const getToday = () => localClock().date;
/** The morning on which a dream was written, though it may be saved later. */
const dayOf = (id: string) => localClock(Number(id.split("_")[1])).date;

/** Writes on the page, which is kept when the typing pauses. */
export function write(words: Partial<Pick<Recording, "text" | "mood" | "tags">>): void {
  clearTimeout(pause);
  const id = newDreamId();
  void recording.change((current) => ({ ...current, id: current.id || id, ...words }), { waits: true });
  pause = setTimeout(keepRecording, PAUSE_MS);
}

/** The next dream begins on an empty page. */
export function startAnew(): void {
  clearTimeout(pause);
  void recording.change(() => BLANK);
}

export const findDream = (id: string): DreamEntry | undefined => dreamDiary.get().find((entry) => entry.id === id);

function toEntry({ id, text, mood, tags }: Recording): DreamEntry {
  const entry = { id, date: dayOf(id), text: text.trim(), tags: [...tags], mood };
  const known = findDream(id);
  return known ? { ...known, ...entry, date: known.date } : { ...entry, imageUris: [], panelCaptions: [] };
}

/** Answers whether all that stands on the page is in the diary, what was typed meanwhile included. */
export async function fileRecording(): Promise<boolean> {
  const scope = captureMemoryScope();
  await dreamDiary.load();
  for (let filed: Recording | undefined; filed !== recording.get(); ) {
    filed = recording.get();
    if (!isMemoryScopeCurrent(scope) || !filed.text.trim()) return false;
    if (!(await addDreamEntry(toEntry(filed)))) return false;
  }
  const filedOn = getToday();
  void recording.change((current) => (current.filedOn === filedOn ? current : { ...current, filedOn }));
  return isMemoryScopeCurrent(scope);
}

/** The entry to which the pictures of a run belong: a second set makes an entry of its own. */
export function pictureEntryId(id: string): string {
  const entry = findDream(id);
  return entry && picturesOf(entry).length ? newDreamId() : id;
}

/** Pictures come minutes after they were asked for: by then the page may show another dream. */
export async function filePictures(id: string, entryId: string, pictures: string[], captions: string[]) {
  const current = recording.get();
  const known = findDream(id);
  // The dream was there before the first picture was asked for: the user has deleted it since.
  if (!known) return false;
  const entry = current.id === id ? toEntry(current) : known;
  const isStored = await addDreamEntry({ ...withPictures(entry, pictures), panelCaptions: captions, id: entryId });
  if (isStored) void recording.change((now) => (now.id === id ? { ...now, id: entryId } : now));
  return isStored;
}

/** The dream that was told last, when it was today and nobody has painted it yet. */
function findUnpainted(): DreamEntry | undefined {
  const newest = dreamDiary.get().find(({ id }) => /^dream_\d/.test(id));
  return newest && dayOf(newest.id) === getToday() && !picturesOf(newest).length ? newest : undefined;
}

/**
 * What the page begins with: whatever isn't in the diary yet, however old; a dream that is there stays for its day, with its
 * pictures.
 */
export async function openRecording(paintsNewest = false): Promise<void> {
  const { id, text, filedOn } = await recording.load();
  await dreamDiary.load();
  const isDeleted = Boolean(filedOn) && dreamDiary.isLoaded() && !findDream(id);
  if (!text.trim() || isDeleted) startAnew();
  else if (filedOn && filedOn !== getToday() && (await fileRecording())) startAnew();
  if (!paintsNewest || recording.get().text) return;
  const told = findUnpainted();
  if (!told) return;
  const { id: entryId, text: dream, mood, tags } = told;
  void recording.change(() => ({ id: entryId, text: dream, mood, tags, filedOn: getToday() }));
}
