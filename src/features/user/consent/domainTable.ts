interface DomainRow {
  /** Never leaves or enters a guest's phone. */
  isUserOnly?: true;
  /** The consents without which the data stays where it is. */
  needs?: readonly ("cloudHealthSync" | "audioClipMetadataSync")[];
  /** Large or frequent: sent only when it differs from what the server last took. */
  isAcknowledged?: true;
  /** Large, and changed all day long: so many ms lie between two pushes. */
  restMs?: number;
}

const health = { needs: ["cloudHealthSync"] } as const;

/** Every domain of the cloud, in the order in which they are pushed. */
const TABLE = {
  privacy_consent: { isUserOnly: true, isAcknowledged: true },
  profile: {},
  persona: {},
  dream_diary: {},
  dream_bottles: {},
  interpret: {},
  standin: {},
  bedtime_story: {},
  chat_messages: { isUserOnly: true, ...health },
  voice_prefs: {},
  user_memory: { isUserOnly: true, isAcknowledged: true, ...health },
  user_facts: { isUserOnly: true, isAcknowledged: true, ...health },
  sleep_nights: health,
  attributions: health,
  device_registry: health,
  sleep_audio_clips: { needs: ["cloudHealthSync", "audioClipMetadataSync"] },
  health_measure_summaries: { ...health, restMs: 600_000 },
  ecg_summaries: health,
  garden_seeds: {},
  sleep_atlas: {},
  consult_summaries: { isUserOnly: true, ...health },
} satisfies Record<string, DomainRow>;

export type SyncDomain = keyof typeof TABLE;

const rows: Readonly<Record<SyncDomain, DomainRow>> = TABLE;

export const SYNC_DOMAINS = Object.keys(TABLE) as readonly SyncDomain[];
export const isSyncDomain = (name: string): name is SyncDomain => Object.hasOwn(TABLE, name);
export const isUserOnlyDomain = (domain: SyncDomain): boolean => rows[domain].isUserOnly ?? false;
export const isAcknowledgedDomain = (domain: SyncDomain): boolean => rows[domain].isAcknowledged ?? false;
export const restAfterPush = (domain: SyncDomain): number => rows[domain].restMs ?? 0;
export const consentsFor = (domain: SyncDomain) => rows[domain].needs ?? [];
