import { asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { storeWatcher } from "@/core/storeRegistry";
import { deleteTemporaryClip } from "@/features/sound/voice/voiceFiles";
import { byId } from "@/features/user/sync/merge";
import { cacheDirectory } from "@/platform/fileSystem";
import { kv } from "@/platform/kv";
import type { RecordingType, SleepRecording } from "./types";

const DOMAIN = "sleep_audio_clips";
const MOST_CLIPS = 200;
const TYPES: readonly RecordingType[] = ["snore", "talk", "noise"];
/** An iPhone gives the app's folders another path with every update. */
const IN_CACHE = "cache:";

/** A clip as it is stored; the cloud gets it without `localUri`. */
export interface SleepAudioClipMeta extends Omit<SleepRecording, "uri"> {
  /** The calendar date on which it was heard. */
  nightDate: string;
  localUri?: string;
}

function readClip(value: unknown): SleepAudioClipMeta | undefined {
  const stored = asRecord(value);
  const id = asText(stored?.id);
  const timestamp = asText(stored?.timestamp);
  const type = asOneOf(stored?.type, TYPES);
  if (!id || !type || !timestamp || Number.isNaN(Date.parse(timestamp))) return undefined;
  const localUri = asText(stored?.localUri);
  return {
    id,
    sessionId: asText(stored?.sessionId) ?? "",
    nightDate: asText(stored?.nightDate) ?? "",
    timestamp,
    durationMillis: asNumber(stored?.durationMillis) ?? 0,
    type,
    confidence: asNumber(stored?.confidence) ?? 0,
    ...(localUri && { localUri }),
  };
}

/** Newest first. */
const clips = createStoredState<SleepAudioClipMeta[]>({
  key: "@velmo_sleep_audio_clips",
  storage: kv,
  follows: "account",
  syncDomain: DOMAIN,
  empty: () => [],
  decode: (stored) => asListOf(stored, readClip),
});

export const subscribeRecordings = (listener: () => void) => clips.subscribe(listener);

function placeOf(uri: string): string {
  const cache = cacheDirectory();
  return cache && uri.startsWith(cache) ? IN_CACHE + uri.slice(cache.length) : uri;
}
const uriOf = ({ localUri = "" }: SleepAudioClipMeta): string =>
  localUri.startsWith(IN_CACHE) ? (cacheDirectory() ?? "") + localUri.slice(IN_CACHE.length) : localUri;

const deleteFiles = (list: readonly SleepAudioClipMeta[]) =>
  Promise.all(list.map((clip) => deleteTemporaryClip(uriOf(clip))));

const asRecording = (clip: SleepAudioClipMeta): SleepRecording => {
  const { nightDate: _nightDate, localUri: _localUri, ...rest } = clip;
  return { ...rest, uri: uriOf(clip) };
};

export const loadSleepAudioClips = (): Promise<SleepAudioClipMeta[]> => clips.load();
/** What the nights sounded like, newest first; none before the list is loaded. */
export const getRecordings = (): SleepRecording[] => clips.get().map(asRecording);
export const getRecordingsForSession = (sessionId: string): SleepRecording[] =>
  getRecordings().filter((recording) => recording.sessionId === sessionId);

/** Changes the list and deletes the files of the clips that it no longer holds. */
async function change(update: (list: SleepAudioClipMeta[]) => SleepAudioClipMeta[], options = {}): Promise<boolean> {
  const dropped = new Map<string, SleepAudioClipMeta>();
  const isStored = await clips.change((list) => {
    const next = update(list);
    const kept = new Set(next.map(({ id }) => id));
    for (const clip of list) if (!kept.has(clip.id)) dropped.set(clip.id, clip);
    return next;
  }, options);
  await deleteFiles([...dropped.values()]);
  return isStored;
}

/** The oldest make room, mere noise before what the sleeper himself let hear. */
function withinLimit(list: SleepAudioClipMeta[]): SleepAudioClipMeta[] {
  if (list.length <= MOST_CLIPS) return list;
  const noise = list.findLastIndex(({ type }) => type === "noise");
  return list.filter((_, index) => index !== (noise < 0 ? list.length - 1 : noise));
}

/** Keeps a clip, at night only in memory: to write and send the list every half minute would keep the phone awake. */
export async function keepClip({ uri, ...recording }: SleepRecording, nightDate: string): Promise<void> {
  const clip = { ...recording, nightDate, ...(uri && { localUri: placeOf(uri) }) };
  // A copy that comes from the cloud before the morning would take the clip away.
  void storeWatcher()?.willStore(DOMAIN);
  await change((list) => withinLimit([clip, ...list.filter(({ id }) => id !== clip.id)]), {
    push: false,
    waits: true,
  });
  // Mere noise finds no room among what the sleeper let hear.
  if (!clips.get().some(({ id }) => id === clip.id)) await deleteFiles([clip]);
}

/** Writes what the night has added. `push`: the night is over, and the cloud may have it. */
export const saveClips = ({ push }: { push: boolean }): Promise<boolean> =>
  clips.change((list) => (push ? [...list] : list), { push });

/** Drops what was heard after this moment; answers the clips that went. */
export async function dropClipsAfter(sessionId: string, at: number): Promise<SleepAudioClipMeta[]> {
  const isLate = (clip: SleepAudioClipMeta) => clip.sessionId === sessionId && Date.parse(clip.timestamp) > at;
  const late = (await clips.load()).filter(isLate);
  await change((list) => list.filter((clip) => !isLate(clip)), { push: false });
  return late;
}

/** At an account's end the list itself can't be changed any more, but the files still go. */
export async function clearSleepAudioClips(): Promise<void> {
  const all = await clips.load();
  await change(() => []);
  await deleteFiles(all);
}

/** Null while the list can't be read: nobody can tell then which files belong to it. */
export async function getLocalSleepAudioUris(): Promise<string[] | null> {
  const list = await clips.load();
  return clips.isLoaded() ? list.map(uriOf).filter(Boolean) : null;
}

const withoutFile = ({ localUri: _localUri, ...clip }: SleepAudioClipMeta): SleepAudioClipMeta => clip;
const newestFirst = (list: SleepAudioClipMeta[]) =>
  [...list].sort((a, b) => Date.parse(b.timestamp) - Date.parse(a.timestamp)).slice(0, MOST_CLIPS);

export const clipMergeShape = byId<SleepAudioClipMeta>(({ id }) => id, newestFirst);
export const getSleepAudioClipsForSync = async () => (await clips.load()).map(withoutFile);

type Join = (local: SleepAudioClipMeta[], remote: SleepAudioClipMeta[]) => SleepAudioClipMeta[];

/** Each clip keeps the file that this phone has of it; an address from the cloud is none of this phone's files. */
export async function applySleepAudioClipsFromSync(data: unknown, join: Join = (_, remote) => remote): Promise<void> {
  const remote = asListOf(data, readClip)?.map(withoutFile);
  if (!remote) return;
  await change(
    (list) => {
      const local = list.map(withoutFile);
      const joined = join(local, remote);
      if (joined === local) return list;
      return joined.map((clip) => {
        const localUri = list.find(({ id }) => id === clip.id)?.localUri;
        return { ...clip, ...(localUri && { localUri }) };
      });
    },
    { push: false },
  );
}
