import { createEmitter } from "@/core/emitter";
import { isMixOn, pauseMix, subscribePlayerState } from "@/features/sound/sound";
import { opens } from "@/features/sound/sound/playerOpening";
import { acquireSleepMediaFocus, releaseSleepMediaFocus } from "@/features/sound/sound/sleepMediaFocus";
import { prepareBgmAudioSession } from "@/features/sound/voice/audioSession";
import { alert } from "@/platform/alert";
import type { AudioStatus } from "@/platform/audio.types";
import { createAudioPlayer } from "@/platform/audioPlayer";
import type { SleepWaveCard } from "./waveTracks";

export interface PlayingWave {
  key: string;
  /** Whether the audio sounds; false while it still loads. */
  isHeard: boolean;
}

const changed = createEmitter();
let playing: PlayingWave | null = null;
/** Ends the player, as long as there is one. */
let silence: (() => void) | null = null;
/** Raised by every start and stop: whoever waited longer finds his time gone. */
let generation = 0;

export const subscribeWave = changed.subscribe;
export const getPlayingWave = (): PlayingWave | null => playing;

function show(next: PlayingWave | null): void {
  playing = next;
  changed.emit();
}

export function stopWave(): void {
  if (!playing && !silence) return;
  generation += 1;
  silence?.();
  silence = null;
  // A mix that takes over has the phone's sound already.
  if (!isMixOn()) releaseSleepMediaFocus();
  show(null);
}

function fail(reason: string): void {
  stopWave();
  alert("暂时播不了", reason);
}

/** The page's own player, for as long as the page is open. */
function openPlayer({ key, title, audioUrl }: SleepWaveCard & { audioUrl: string }) {
  const player = createAudioPlayer(audioUrl, { keepsSession: true });
  let hasBegun = false;
  /** The lock screen pauses it too, and lets it go on. */
  const follow = ({ error, isLoaded, isBuffering, playing: isPlaying }: AudioStatus) => {
    if (error) return fail("这段音频没有播出来。");
    const sounds = isPlaying || isBuffering;
    if (isLoaded && sounds) hasBegun = true;
    if (hasBegun && sounds !== (playing !== null)) show(sounds ? { key, isHeard: true } : null);
  };
  const leave = [
    player.subscribe(follow),
    // Whoever starts his sleep sounds meanwhile wants to hear those.
    subscribePlayerState(() => isMixOn() && stopWave()),
  ];
  silence = () => {
    for (const end of leave) end();
    try {
      player.leaveLockScreen();
      player.pause();
      player.remove();
    } catch {
      // A player that is gone already is as silent.
    }
  };
  player.loop = true;
  player.volume = 1;
  player.play();
  // A locked phone ends what has no controls there.
  player.showOnLockScreen({ title, artist: "Velmo" }, { isEndless: true });
  return player;
}

/** Whether the phone lets the page sound; the user's own mix then makes room. */
async function takeSession(): Promise<boolean> {
  if (!(await prepareBgmAudioSession())) return false;
  if (isMixOn()) pauseMix();
  return acquireSleepMediaFocus();
}

/** A second touch on what plays stops it. */
export async function toggleWave(card: SleepWaveCard): Promise<void> {
  const { key, audioUrl } = card;
  if (!audioUrl) return alert("音频还在准备", "这一段还没有上传。");
  const isPlaying = playing?.key === key;
  stopWave();
  if (isPlaying) return;
  generation += 1;
  const mine = generation;
  const isCurrent = () => mine === generation;
  show({ key, isHeard: false });
  try {
    const isOurs = await takeSession();
    if (!isCurrent()) {
      if (!playing && !isMixOn()) releaseSleepMediaFocus();
      return;
    }
    if (!isOurs) return fail("手机没有把播放通道交给Velmo。请先结束通话或录音，再点一次。");
    const isOpen = await opens(openPlayer({ ...card, audioUrl }));
    if (!isCurrent()) return;
    if (isOpen) show({ key, isHeard: true });
    else fail("这段音频没有播出来。");
  } catch {
    if (isCurrent()) fail("音频地址没有打开，请确认已经上传成功。");
  }
}
