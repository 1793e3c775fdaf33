import { useSyncExternalStore } from "react";
import { subscribeMonitoring } from "@/features/sound/sleepMonitor/phoneMonitor";
import { isAudioSessionOwnerActive } from "@/features/sound/voice/audioSession";

/** The phone can't record the night and tell a story: the recording goes first. */
export const isNightBeingRecorded = (): boolean => isAudioSessionOwnerActive("sleep_monitor");
export const NO_STORY_MEANWHILE = "手机正在记今晚的声音，故事先欠着。结束睡眠监测就能听。";

export const useNightRecording = (): boolean => useSyncExternalStore(subscribeMonitoring, isNightBeingRecorded);
