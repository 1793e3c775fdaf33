import { createLog, failureText } from "@/core/log";
import { prepareBgmAudioSession } from "@/features/sound/voice/audioSession";
import { createAudioPlayer } from "@/platform/audioPlayer";
import { fileFacts } from "@/platform/fileSystem";

const log = createLog("SleepMonitor");

/** A sound of the night, being played. */
export interface PlayedRecording {
  stop(): void;
}

/**
 * Plays a sound of the night; `onEnd` is called once, when it has ended, failed or was stopped. Null when it can't be
 * played: the night's recording has the microphone, or the phone made room and the file is gone.
 */
export async function playRecording(uri: string, onEnd: () => void): Promise<PlayedRecording | null> {
  try {
    if (!uri || !(await fileFacts(uri)).exists || !(await prepareBgmAudioSession())) return null;
    const player = createAudioPlayer(uri);
    let isOver = false;
    const stop = () => {
      if (isOver) return;
      isOver = true;
      unsubscribe();
      player.remove();
      onEnd();
    };
    const unsubscribe = player.subscribe(({ didJustFinish, error }) => {
      if (didJustFinish || error) stop();
    });
    player.play();
    return { stop };
  } catch (failure) {
    log.warn("播放录音失败:", failureText(failure));
    return null;
  }
}
