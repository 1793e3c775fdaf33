/*
 * Keeps the running series, the told episodes and the place where a listener stopped, each stored
 * per account. Stored data passes through a reader that drops what can't be used. The plain
 * getters read memory, so `loadBedtimeStory` has to come first. Series and episodes also travel
 * between phones: `bedtimeStoryShape` cuts them into pieces for merging, and
 * `applyBedtimeStoryFromSync` writes the joined result back.
 */
import { asArray, asListOf, asNumber, asNumberFrom, asRecord, asText, type JsonRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import type { SpeechBookmark } from "@/features/sound/voice/speak/speechTypes";
import type { MergeShape } from "@/features/user/sync/merge";
import { kv } from "@/platform/kv";
import type { BedtimeStoryEpisode, BedtimeStoryPayload, BedtimeStorySeries, StoryPlayback } from "./types";

/**
 * Holds both when an episode is added and when two phones' lists are united.
 */
const MOST_EPISODES = 40;
const shared = { storage: kv, follows: "account", syncDomain: "bedtime_story" } as const;

/**
 * Null is a proper value, meaning no series, while undefined means unreadable. Other fields are
 * passed on unchecked, and a missing episode number becomes 0.
 */
function readSeries(stored: unknown): BedtimeStorySeries | null | undefined {
  const record = asRecord(stored);
  if (!record) return stored === null ? null : undefined;
  const id = asText(record.id);
  return id ? ({ ...record, id, episode: asNumber(record.episode) ?? 0 } as BedtimeStorySeries) : undefined;
}

/** Reads an episode with whatever another phone has written into it, but not where that one kept the sound. */
function readEpisode(stored: unknown): BedtimeStoryEpisode | undefined {
  const { segmentAudioUris: _uris, ttsReady: _ready, ...record }: JsonRecord = asRecord(stored) ?? {};
  const [id, title] = [record.id, record.title].map(asText);
  const segments = asListOf(record.segments, asText);
  const [episode, createdAt] = [record.episode, record.createdAt].map((value) => asNumber(value) ?? 0);
  // An episode needs an id, a title and at least one segment. Numbers are less strict: a missing
  // `createdAt` becomes 0, which sorts the episode last when lists are united.
  if (!id || title === undefined || !segments?.length) return undefined;
  return { ...record, id, title, segments, episode, createdAt } as BedtimeStoryEpisode;
}

const asPlace = asNumberFrom(0, Number.MAX_SAFE_INTEGER);

/**
 * A bookmark is taken whole or not at all, so that a damaged one leads to the beginning and not to
 * a wrong place. Segment and chunk must be whole numbers; the seconds may have a fraction.
 */
function readPlayback(stored: unknown): StoryPlayback | null {
  const { episodeId, owner, bookmark } = asRecord(stored) ?? {};
  const { contentVersion, playbackId, voice, seconds, segmentIndex, chunkIndex } = asRecord(bookmark) ?? {};
  const isWhole = [segmentIndex, chunkIndex].every((index) => Number.isInteger(asPlace(index)));
  const isUsable = isWhole && asPlace(seconds) !== undefined && contentVersion && playbackId && asRecord(voice);
  return isUsable && asText(episodeId) && asText(owner) ? (stored as StoryPlayback) : null;
}

const series = createStoredState<BedtimeStorySeries | null>({
  ...shared,
  key: "@velmo_bedtime_story_series",
  empty: () => null,
  decode: readSeries,
});
/** The episodes, newest first. */
const episodes = createStoredState<BedtimeStoryEpisode[]>({
  ...shared,
  key: "@velmo_bedtime_story_episodes",
  empty: () => [],
  // Reads entry by entry, so one broken episode doesn't cost the others.
  decode: (stored) => asListOf(stored, readEpisode),
});
/**
 * Has no `syncDomain`, unlike the two above, and isn't in the payload either: the place stays on
 * this phone.
 */
const playback = createStoredState<StoryPlayback | null>({
  key: "@velmo_bedtime_story_playback",
  storage: kv,
  follows: "account",
  empty: () => null,
  decode: readPlayback,
});

/** The episodes for screens, through `useStored`. */
export const storyEpisodes = episodes;

export async function loadBedtimeStory(): Promise<BedtimeStoryPayload> {
  const [running, told] = await Promise.all([series.load(), episodes.load()]);
  return { series: running, episodes: told };
}

/**
 * A series with any other status counts as none, and the next episode then starts a new one.
 */
export const getActiveStorySeries = (): BedtimeStorySeries | null =>
  series.get()?.status === "active" ? series.get() : null;
/**
 * This is the episode made last, not the one heard last: hearing an old one again leaves it in its
 * place.
 */
export const getLastStoryEpisode = (): BedtimeStoryEpisode | null => episodes.get()[0] ?? null;
export const getStoryEpisodeById = (id: string): BedtimeStoryEpisode | null =>
  episodes.get().find((episode) => episode.id === id) ?? null;

export interface StoryHook {
  cliffhanger: string;
  hookItem: string | undefined;
  episodeTitle: string;
  choiceText: string | undefined;
}

/** What a letter from the dream that followed a story takes up of it. */
export function getStoryHookForStandin(episodeId: string | undefined): StoryHook | null {
  const episode = episodeId ? getStoryEpisodeById(episodeId) : null;
  if (!episode) return null;
  // Older or plainer episodes may lack these fields; the cliffhanger then becomes an empty text,
  // the other two stay undefined.
  const { cliffhanger = "", hookItem, title, choiceText } = episode;
  return { cliffhanger, hookItem, episodeTitle: title, choiceText };
}

/**
 * Begins at 0 because the maker of an episode adds one. The new series takes the place of whatever
 * was stored.
 */
export async function startStorySeries(worldId: string): Promise<BedtimeStorySeries> {
  const now = Date.now();
  const started = {
    id: `story_series_${now}`,
    worldId,
    episode: 0,
    startedAt: now,
    lastPlayedAt: now,
    status: "active",
  };
  await series.change(() => started);
  return started;
}

/**
 * Without a series this stays null: a patch doesn't create one.
 */
export const updateStorySeries = (patch: Partial<BedtimeStorySeries>): Promise<boolean> =>
  series.change((current) => current && { ...current, ...patch });

/** Stores an episode; a known one keeps its place. */
export const upsertStoryEpisode = (episode: BedtimeStoryEpisode): Promise<boolean> =>
  episodes.change((all) =>
    all.some(({ id }) => id === episode.id)
      ? all.map((other) => (other.id === episode.id ? episode : other))
      : [episode, ...all].slice(0, MOST_EPISODES),
  );

/**
 * Stamps the time of hearing, which the greeting line and the button's label go by. An unknown id
 * changes nothing.
 */
export async function markEpisodePlayed(id: string): Promise<void> {
  const played = getStoryEpisodeById(id);
  if (!played) return;
  const now = Date.now();
  await upsertStoryEpisode({ ...played, playedAt: now });
  // Hearing an old episode sets the series back to its number. After a replay of 3 with 7 as the
  // newest, the next number is still max(3, 7) + 1 = 8, because the maker also looks at the newest
  // episode.
  await updateStorySeries({ lastPlayedAt: now, episode: played.episode });
}

/** Where this listener stopped in this story. */
export async function readStoryPlayback(
  episodeId: string,
  owner: string,
  scope: number,
): Promise<SpeechBookmark | undefined> {
  const stopped = await playback.load();
  // The scope is checked after the loading, since the account may have changed while it ran. Story
  // and owner must match too, because one place is stored for all stories.
  const isHis = stopped?.episodeId === episodeId && stopped.owner === owner && isMemoryScopeCurrent(scope);
  return isHis ? stopped.bookmark : undefined;
}

/** Keeps where the listener stopped; without a bookmark the story begins anew the next time. */
export async function saveStoryPlayback(
  episodeId: string,
  owner: string,
  scope: number,
  bookmark?: SpeechBookmark,
): Promise<void> {
  // Saving replaces the single stored place, whichever story it belonged to, and saving without a
  // bookmark clears it. After a change of account nothing is written, so one listener's place
  // doesn't land with another.
  if (isMemoryScopeCurrent(scope)) await playback.change(() => (bookmark ? { episodeId, owner, bookmark } : null));
}

/**
 * Can't clash with an episode's piece, as those names begin with `episode:`.
 */
const SERIES = "series";

export const bedtimeStoryShape: MergeShape<BedtimeStoryPayload> = {
  blank: { series: null, episodes: [] },
  // Gives each episode a piece under its own id, so that two phones' lists can be merged story by
  // story and not as one block.
  split: ({ series: running, episodes: told }) =>
    new Map<string, unknown>([
      ...(running ? [[SERIES, running] as const] : []),
      ...told.map((episode) => [`episode:${episode.id}`, episode] as const),
    ]),
  unite(pieces) {
    // Passes over the series and takes each other piece as one episode; `flatMap` leaves a single
    // object as it is.
    const told = [...pieces].flatMap(([name, piece]) => (name === SERIES ? [] : (piece as BedtimeStoryEpisode)));
    return {
      series: (pieces.get(SERIES) as BedtimeStorySeries | undefined) ?? null,
      episodes: told.sort((a, b) => b.createdAt - a.createdAt).slice(0, MOST_EPISODES),
    };
  },
};

/**
 * Asks just for a list of episodes. Broken entries in it are sorted out later by the reader.
 */
export const isStoryPayload = (data: unknown): boolean => asArray(asRecord(data)?.episodes) !== undefined;

export async function applyBedtimeStoryFromSync(
  data: unknown,
  join: (local: BedtimeStoryPayload, remote: BedtimeStoryPayload) => BedtimeStoryPayload,
): Promise<void> {
  const { series: running, episodes: told } = asRecord(data) ?? {};
  // Remote data goes through the same readers as stored data, so a missing series becomes null and
  // an unreadable list an empty one.
  const remote = { series: readSeries(running) ?? null, episodes: asListOf(told, readEpisode) ?? [] };
  const joined = join(await loadBedtimeStory(), remote);
  // Written with `push: false`, since this data has just come from the sync and needn't be sent
  // out again.
  await Promise.all([
    series.change(() => joined.series, { push: false }),
    episodes.change(() => joined.episodes, { push: false }),
  ]);
}
