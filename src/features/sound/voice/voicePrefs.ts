import { asFlag, asRecord, asText } from "@/core/read";
import { createStoredState, type TextStorage } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { TTS_PROMPT_VERSION } from "./speak/speechPlan";
import { DEFAULT_VOICE_STYLE_ID, type EffectiveVoiceConfig, getVoiceStyle } from "./speak/voiceStyles";

export const VOICE_PREFS_SCHEMA_VERSION = 3;
export const VOICE_PROFILE_PROMPT_VERSION = TTS_PROMPT_VERSION;

export interface VoicePrefs {
  schemaVersion: number;
  /** New replies are read aloud by themselves. */
  autoPlayTts: boolean;
  /** The cloud voice may be used; its consent is asked for apart. */
  useNeuralTts: boolean;
  voiceStyleId: string;
}

/** A voice of an outside provider that early versions offered and that sounds like none of ours. */
const RETIRED_VOICE = "anna";
const OLD_KEYS = ["@velmo_voice_prefs_v2", "@velmo_voice_prefs"];

/** Any stored form in today's; the order of the fields is part of it. */
export function normalizeVoicePrefsForMigration(stored: unknown): VoicePrefs {
  const record = asRecord(stored) ?? {};
  const isRetired = asText(record.voice)?.toLowerCase().includes(RETIRED_VOICE);
  return {
    schemaVersion: VOICE_PREFS_SCHEMA_VERSION,
    autoPlayTts: asFlag(record.autoPlayTts) ?? true,
    useNeuralTts: asFlag(record.useNeuralTts) ?? true,
    voiceStyleId: isRetired ? DEFAULT_VOICE_STYLE_ID : getVoiceStyle(asText(record.voiceStyleId) ?? "").id,
  };
}

async function write(pairs: [string, string][]): Promise<void> {
  await kv.multiSet(pairs);
  await kv.multiRemove(OLD_KEYS);
}

/** Finds the record of an older version where there is none of today's, and removes it once today's is written. */
const storage: TextStorage = {
  async getItem(key) {
    for (const name of [key, ...OLD_KEYS]) {
      const text = await kv.getItem(name);
      if (text !== null) return text;
    }
    return null;
  },
  setItem: (key, text) => write([[key, text]]),
  multiSet: write,
  removeItem: kv.removeItem,
};

export const voicePrefs = createStoredState<VoicePrefs>({
  key: "@velmo_voice_prefs_v3",
  storage,
  follows: "account",
  syncDomain: "voice_prefs",
  empty: () => normalizeVoicePrefsForMigration({}),
  // Taken as it is, so that `migrate` can tell whether it has to be written anew.
  decode: (stored) => stored as VoicePrefs | undefined,
  migrate(stored) {
    const current = normalizeVoicePrefsForMigration(stored);
    return JSON.stringify(current) === JSON.stringify(stored) ? stored : current;
  },
});

export const loadVoicePrefs = (): Promise<VoicePrefs> => voicePrefs.load();

/** Rejects when the phone could not keep the change; it holds until the app ends all the same. */
export async function saveVoicePrefs(patch: Partial<VoicePrefs>): Promise<VoicePrefs> {
  const isStored = await voicePrefs.change((current) => normalizeVoicePrefsForMigration({ ...current, ...patch }));
  if (!isStored) throw new Error("voice_prefs_not_saved");
  return voicePrefs.get();
}

/** The pulled fields are laid over the phone's; `join` keeps what the server has not seen. */
export async function applyVoicePrefsFromSync(
  pulled: unknown,
  join: (local: VoicePrefs, remote: VoicePrefs) => VoicePrefs,
): Promise<void> {
  const update = (current: VoicePrefs) =>
    join(current, normalizeVoicePrefsForMigration({ ...current, ...asRecord(pulled) }));
  await voicePrefs.change(update, { push: false });
}

export async function getEffectiveVoiceConfig(): Promise<EffectiveVoiceConfig> {
  const { voiceStyleId, useNeuralTts } = await loadVoicePrefs();
  const { label, bedtimeSpeed, chatSpeed, nativeRate, nativePitch } = getVoiceStyle(voiceStyleId);
  return { voiceStyleId, voiceLabel: label, bedtimeSpeed, chatSpeed, nativeRate, nativePitch, useNeuralTts };
}
