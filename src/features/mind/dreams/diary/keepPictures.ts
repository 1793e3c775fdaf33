import { coalesced } from "@/core/async";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { documentDirectory } from "@/platform/fileSystem";
import { isRemoteDreamImageUri, persistDreamImageUris } from "../pictures/pictureFiles";
import { dreamDiary, picturesOf, withPictures } from "./diaryStore";
import type { DreamEntry } from "./types";

const MOST_FAILURES = 3;
/** Each address is tried once while the app runs. */
const tried = new Set<string>();
const isWaiting = (entry: DreamEntry) => picturesOf(entry).some((uri) => isRemoteDreamImageUri(uri) && !tried.has(uri));
const giveUp = (entry: DreamEntry) => picturesOf(entry).forEach((uri) => void tried.add(uri));

/** Brings a dream's pictures home; answers whether all of them now lie on the phone. */
async function keepOne(entry: DreamEntry): Promise<boolean> {
  const scope = captureMemoryScope();
  const pictures = picturesOf(entry);
  giveUp(entry);
  const kept = await persistDreamImageUris(pictures, entry.id);
  if (!isMemoryScopeCurrent(scope)) return false;
  const places = new Map(pictures.map((uri, index) => [uri, kept[index] ?? uri]));
  const update = (other: DreamEntry) =>
    other.id === entry.id
      ? withPictures(
          other,
          picturesOf(other).map((uri) => places.get(uri) ?? uri),
        )
      : other;
  if (kept.some((uri) => !pictures.includes(uri))) await dreamDiary.change((diary) => diary.map(update));
  return !kept.some(isRemoteDreamImageUri);
}

/** Painted pictures lie at addresses that expire. They are brought home one by one, while the diary is long in use. */
const keepPictures = coalesced(async () => {
  const waiting = documentDirectory() ? dreamDiary.get().filter(isWaiting) : [];
  let failures = 0;
  for (const entry of waiting) {
    // The newest come first: where these are gone, so are all others.
    if (failures === MOST_FAILURES) giveUp(entry);
    else if (!(await keepOne(entry))) failures += 1;
  }
});

dreamDiary.subscribe(() => void keepPictures());
