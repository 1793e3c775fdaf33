/*
 * Loading this module for its side effects ties the task engine to the features that see what the
 * user does. Events that are proof in themselves, such as a finished practice or a saved dream,
 * are submitted at once; the rest only prompt refreshAutoChecks, which looks at the stores itself.
 */
import { createLog } from "@/core/log";
import { subscribeRecordedDreams } from "@/features/mind/dreams/diary/diaryStore";
import { currentLiveSensor, subscribeLiveSensor } from "@/features/nights/devices/liveSensor";
import { subscribeSavedCheckIns } from "@/features/nights/sleep/morningCheckIn";
import { subscribeFinishedSessions, subscribeMonitorStarts } from "@/features/sound/sleepMonitor/phoneMonitor";
import { registerSoundPlaySink } from "@/features/sound/sound/playClock";
import { getTodaySoundPlaySeconds } from "@/features/sound/sound/playTracking";
import { subscribePractices } from "@/features/talk/creativeTools/meditation/practices";
import {
  markEvidenceChainDeviceStep,
  refreshAutoChecks,
  reportSoundPlaySeconds,
  submitTaskEvidence,
} from "./taskEvidence";

const log = createLog("taskEngine");
/**
 * Callers don't wait for the task engine, so a rejected promise ends here in the log instead of
 * going unhandled.
 */
const attempt = (work: Promise<unknown>) => void work.catch((failure: unknown) => log.warn("evidence lost", failure));
const lookAgain = () => attempt(refreshAutoChecks());

subscribeSavedCheckIns(lookAgain);
subscribeMonitorStarts(() => attempt(markEvidenceChainDeviceStep()));
subscribeFinishedSessions(lookAgain);
// A mix that was paused last evening still reports yesterday's time when it is stopped.
registerSoundPlaySink(() => attempt(reportSoundPlaySeconds(getTodaySoundPlaySeconds())));

subscribePractices((play) => {
  const mode = play === "lamp" ? "478" : "scan";
  attempt(submitTaskEvidence("meditation", { type: "meditation", mode }));
  // One lamp practice proves two tasks, and evidence counts only for the task it is submitted
  // under, hence the second call.
  if (play === "lamp") attempt(submitTaskEvidence("breathing", { type: "breathing_478" }));
});

subscribeRecordedDreams(({ id }) => attempt(submitTaskEvidence("dream_record", { type: "dream_saved", entryId: id })));

let sleptMinutes = 0;
// A device tells something every second, of its night now and then.
subscribeLiveSensor(() => {
  const minutes = currentLiveSensor().snapshot.sleepTotalMinutes ?? 0;
  // Going from 0 to 412 minutes looks once, and further ticks at 412 stop here. A fall back to 0
  // is remembered without looking, so the next night's figure is noticed even if it is 412 again.
  if (minutes === sleptMinutes) return;
  sleptMinutes = minutes;
  if (minutes > 0) lookAgain();
});
