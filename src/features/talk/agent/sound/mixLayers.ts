import {
  getPlayerState,
  isMixOn,
  playScene,
  type SoundSlotKey,
  setSlotMuted,
  setSlotScene,
  setSlotVolume,
} from "@/features/sound/sound";
import { getSoundScene, isNoiseSource } from "@/features/sound/sound/soundScenes";
import { holdsSound, isOnly, nearestWithout } from "./sceneSounds";
import type { NamedSound } from "./soundNames";
import { minutesLeft, type SoundStart, startSound } from "./soundStart";

/** How loud a layer is that joins a sound. */
const BESIDE = 0.35;

const nameOf = (sceneId: string | undefined): string => `「${getSoundScene(sceneId)?.name}」`;
const tell = ({ isOn, note }: SoundStart, message: string): string => (isOn ? message + note : note);

/** The layers that sound, or would if the mix went on. */
function layers(): { key: SoundSlotKey; sceneId: string; isMissing: boolean }[] {
  const { slots } = getPlayerState();
  return (["slotA", "slotB", "slotC"] as const).flatMap((key) => {
    const { sceneId, muted, silence } = slots[key];
    return sceneId && !muted ? [{ key, sceneId, isMissing: silence === "missing" }] : [];
  });
}

/** Whether the sound is in what plays now. */
export const isHeardNow = ({ heard }: NamedSound): boolean =>
  isMixOn() && layers().some(({ sceneId, isMissing }) => !isMissing && holdsSound(sceneId, heard));

const play = (sceneId: string): Promise<SoundStart> => startSound(() => playScene(sceneId, minutesLeft()));

export const playAlone = async ({ sceneId }: NamedSound): Promise<string> =>
  tell(await play(sceneId), `好，放上${nameOf(sceneId)}了。`);

/** Noise lies under the others, everything else on top of them. */
function placeFor(sceneId: string): SoundSlotKey {
  const { slots } = getPlayerState();
  const [first, ...others]: [SoundSlotKey, ...SoundSlotKey[]] = isNoiseSource(sceneId)
    ? ["slotB", "slotC", "slotA"]
    : ["slotC", "slotA", "slotB"];
  const isFree = (key: SoundSlotKey) => !slots[key].sceneId;
  if (isFree(first) || (isNoiseSource(sceneId) && isNoiseSource(slots[first].sceneId ?? ""))) return first;
  return others.find(isFree) ?? first;
}

const ADDED: Readonly<Record<string, string>> = {
  noise_pink: "好，已为你加入柔和粉红噪声底噪，细碎的响动会被盖住一些。",
  noise_brown: "好，已为你加入沉稳棕色噪声底噪，深度掩蔽杂音。",
};

/** Beside a sound that plays, another joins softly; alone, it is the sound. */
export async function addLayer({ sceneId }: NamedSound): Promise<string> {
  const playing = layers();
  const isHeard = () => layers().some((layer) => layer.sceneId === sceneId && !layer.isMissing);
  if (isMixOn() && isHeard()) return `${nameOf(sceneId)}已经在放了。`;
  const message = ADDED[sceneId] ?? `好，加上${nameOf(sceneId)}了。`;
  const isBeside = playing.some((layer) => !isNoiseSource(sceneId) || !isNoiseSource(layer.sceneId));
  if (!isBeside) return tell(await play(sceneId), message);
  const place = playing.find((layer) => layer.sceneId === sceneId)?.key ?? placeFor(sceneId);
  const displaced = playing.find(({ key }) => key === place)?.sceneId;
  const isMissed = displaced !== undefined && !isNoiseSource(displaced);
  const start = await startSound(() => {
    if (getPlayerState().slots[place].muted) setSlotMuted(place, false);
    const started = setSlotScene(place, sceneId);
    setSlotVolume(place, BESIDE);
    return started;
  });
  if (!isHeard()) return start.note;
  return tell(start, isMissed ? `${message}三层满了，${nameOf(displaced)}先让出来。` : message);
}

/** "只留噪音", over the rain: the one that lies under everything else. */
const MERE_NOISE = /^[噪躁燥][声音]$/;

/** Plays this sound alone: everything else goes. */
export async function playOnly({ sceneId: named, heard, words }: NamedSound): Promise<string> {
  const playing = layers();
  const sceneId = MERE_NOISE.test(words) ? "noise_pink" : named;
  const holding = playing.find((layer) => holdsSound(layer.sceneId, heard))?.sceneId ?? sceneId;
  // "Only the rain", of a thunderstorm that plays alone: what else is in it goes, too.
  const wanted = playing.length === 1 && isOnly(sceneId, heard) && !isOnly(holding, heard) ? sceneId : holding;
  if (isMixOn() && playing.length === 1 && playing[0]?.sceneId === wanted) return `现在放的就只有${nameOf(wanted)}。`;
  const clears = heard === "noise" && playing.length > 0;
  return tell(await play(wanted), clears ? "好，已为你清空自然声，只保留纯净底噪。" : `好，只放${nameOf(wanted)}。`);
}

function tellInseparable({ name, heard }: NamedSound, sceneId: string | undefined): string {
  if (heard === "noise") return "现在放的声音里没有底噪。";
  if (heard && !holdsSound(sceneId, heard))
    return `现在放的是${nameOf(sceneId)}，里面没有${name}。要换一段，说「换一个」就行。`;
  const other = nearestWithout(sceneId, heard);
  const hint = other ? `要换一段，说「换成${other.name}」就行。` : "要换一段，说「换一个」就行。";
  return `${nameOf(sceneId)}是整段录的，${name}单独拿不掉。${hint}`;
}

/** A layer of its own goes; a recording that holds the sound gives way to the nearest one without it. */
export async function removeLayer(sound: NamedSound): Promise<string> {
  const { heard, name } = sound;
  const playing = layers();
  const holding = playing.filter(({ sceneId }) => holdsSound(sceneId, heard));
  if (!holding.length) return tellInseparable(sound, playing[0]?.sceneId);
  const swaps: string[] = [];
  for (const { key, sceneId } of holding) {
    const other = isOnly(sceneId, heard) ? undefined : nearestWithout(sceneId, heard);
    // A paused sound would begin again with its new recording.
    if (other && !isMixOn()) return tellInseparable(sound, sceneId);
    const isNew = other && !playing.some((layer) => layer.sceneId === other.id);
    if (!isNew) await setSlotScene(key, null);
    else {
      const start = await startSound(() => setSlotScene(key, other.id));
      swaps.push(tell(start, `${nameOf(sceneId)}里的${name}单独拿不掉，换成${nameOf(other.id)}了。`));
    }
  }
  if (swaps.length) return swaps.join("");
  const isNoise = heard === "noise";
  if (!layers().length) return `好，${isNoise ? "底噪" : name}关了，现在没有声音在放。`;
  return isNoise ? "好，已为你关闭底噪，仅保留自然声。" : `好，${name}去掉了。`;
}
