import { singleFlight } from "@/core/async";
import { createLog } from "@/core/log";
import {
  documentDirectory,
  fileFacts,
  listDirectory,
  makeDirectory,
  readTextFile,
  removeFile,
  writeFile,
} from "@/platform/fileSystem";
import { secureRandom } from "@/platform/secureRandom";
import { secureStorage } from "@/platform/secureStore";
import type { EcgSession, WavePlace } from "./types";
import { scrambleWave, unscrambleWave } from "./waveForm";

const KEY_NAME = "@velmo_health_wave_key_v1";
const MOST_INLINE = 4000;

const NOWHERE: WavePlace = { status: "summary_only", hasWaveform: false };

const log = createLog("localHealthStore");

function waveFolder(): string | null {
  const documents = documentDirectory();
  return documents && `${documents}health/waves/`;
}

/** Ids may come from the cloud, and must lead nowhere else. */
const nameOf = (id: string): string => `${id.replace(/[^\w-]/g, "_")}.wave`;

/** Fails while the phone can't say whether there is one: a new one would make all files unreadable. */
const readKey = singleFlight(async (): Promise<string> => {
  const stored = await secureStorage.getItem(KEY_NAME);
  if (stored) return stored;
  const key = Array.from(secureRandom(4), (part) => part.toString(16).padStart(8, "0")).join("");
  await secureStorage.setItem(KEY_NAME, key);
  return key;
});

export async function keepWave(id: string, samples: readonly number[]): Promise<WavePlace> {
  if (!samples.length) return NOWHERE;
  const folder = waveFolder();
  const key = folder && (await readKey().catch(() => null));
  if (!folder || !key) return { status: "ready", hasWaveform: true, waveInline: samples.slice(-MOST_INLINE) };
  try {
    await makeDirectory(folder);
    await writeFile(folder + nameOf(id), scrambleWave(samples, key));
    return { status: "ready", hasWaveform: true, waveFileName: nameOf(id) };
  } catch (failure) {
    log.warn("wave persist failed:", failure);
    return NOWHERE;
  }
}

/** Null when the wave is lost for good. Fails when it can't be read now. */
export async function readWave({ waveFileName, waveInline }: WavePlace): Promise<number[] | null> {
  const folder = waveFolder();
  if (waveInline || !waveFileName || !folder) return waveInline ?? [];
  const { exists } = await fileFacts(folder + waveFileName);
  return exists ? unscrambleWave(await readTextFile(folder + waveFileName), await readKey()) : null;
}

/** Removes every wave but those of these sessions. */
export async function dropWaves(kept: readonly EcgSession[]): Promise<void> {
  const folder = waveFolder();
  if (!folder) return;
  const names = kept.map(({ id }) => nameOf(id));
  for (const name of await listDirectory(folder)) if (!names.includes(name)) await removeFile(folder + name);
}
