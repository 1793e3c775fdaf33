/*
 * Plays sound through the simulated phone, turning each source into an address first. The player
 * options are accepted but have no effect here.
 */
import { phone } from "@simulator/phone";
import type { AudioPlayer, AudioPlayerOptions, AudioSource, BundledSound } from "./audio.types";

const address = (source: AudioSource) => (typeof source === "string" ? source : String(source.resource));

export function createAudioPlayer(source: AudioSource, _options: AudioPlayerOptions = {}): AudioPlayer {
  const player = phone.audio.open(address(source));
  // Adds `replace` to the phone's own player object instead of wrapping it.
  return Object.assign(player, { replace: (next: AudioSource) => player.load(address(next)) });
}

export const holdLoudspeaker = (): (() => void) => phone.audio.hold();

export const bundledAddress = async (sound: BundledSound): Promise<string | undefined> => address(sound);
