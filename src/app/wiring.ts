import { registerNoteEar } from "@/core/noteEar";
import { generateRadarSleepAdvice } from "@/features/mind/ai/radarAdvice";
import { getCbtiRuntimeSnapshot, getCbtiStateSync, loadCbtiState } from "@/features/mind/cbti/store/planStore";
import { emitFactsFromSavedCheckIn } from "@/features/mind/memory/facts/checkInFacts";
import { emitFactsFromProfile, emitUserFacts } from "@/features/mind/memory/facts/emitUserFacts";
import { mayAiUseFact } from "@/features/mind/memory/facts/ledgerState";
import { emitFactsFromSleepNight } from "@/features/mind/memory/facts/nightFacts";
import { invalidateMemoryScope, withMemoryClosed } from "@/features/mind/memory/memoryScope";
import { registerDiscoverSource } from "@/features/mind/notices/discoverNotices";
import { rescheduleAllLocalNotifications } from "@/features/mind/notices/reschedule";
import { fetchMorningNight } from "@/features/nights/beds/nights";
import { resumeDevices } from "@/features/nights/deviceCore/links/reconnect";
import { subscribeUserDevices } from "@/features/nights/devices/userDevices";
import { registerRadarReader } from "@/features/nights/radar/report/reading";
import { subscribeSavedCheckIns } from "@/features/nights/sleep/morningCheckIn";
import { resynthesizeObservationNights, subscribeSynthesizedNights } from "@/features/nights/sleep/nightSynthesizer";
import { sendWaitingPlants } from "@/features/play/garden/store/upload";
import { registerTonightsRitual } from "@/features/play/garden/tonightsRitual";
import { isTonightDone } from "@/features/play/ritual/tonight/standing";
import { isNightPublishedOnDiscover } from "@/features/play/social/nights/publishedNights";
import { getStoredSquad } from "@/features/play/social/squad/squadStore";
import { offerSensorEpoch, TRUST } from "@/features/sound/bridge/epochGate";
import {
  getMonitoringState,
  subscribeFinishedSessions,
  subscribeMonitorEpochs,
  subscribeMonitorStarts,
} from "@/features/sound/sleepMonitor/phoneMonitor";
import { followRecognitionConsent } from "@/features/sound/voice/hear/recognitionConsent";
import { followSpeechConsent } from "@/features/sound/voice/speak/speechConsent";
import { assessDanger } from "@/features/talk/chat/routing/assessDanger";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { resetLocalAccountData } from "@/features/user/account/accountReset";
import { API_BASE_URL } from "@/features/user/account/apiConfig";
import { removeLegacySleepInsightCaches } from "@/features/user/account/legacyInsightCaches";
import { tryRegisterPushDevice } from "@/features/user/account/pushRegistration";
import { joinSession } from "@/features/user/account/sessionHooks";
import { getPrivacyConsentSync, resetCloudConsentForAccountSwitch } from "@/features/user/consent/consentStore";
import { registerConsentEffect } from "@/features/user/consent/revocation";
import { expectServerAccount } from "@/features/user/energy/serverLedger";
import { clearNotifications } from "@/features/user/notifications/clearNotifications";
import { registerNightWatch } from "@/features/user/notifications/nightWatch";
import { registerPlanReminderSource } from "@/features/user/notifications/planNotificationService";
import { registerFactLedger } from "@/features/user/profile/personaFacts";
import { registerFactSwitch } from "@/features/user/profile/personaForAi";
import { mergeAuthProfileIntoLocal, subscribeSavedProfile } from "@/features/user/profile/profileStore";
import { tellOfCloudCopy } from "@/features/user/sync/cloudCopyNotice";
import { registerServerEnergy } from "@/features/user/sync/pull";
import { runWithoutSyncPush } from "@/features/user/sync/syncScope";
import { holdsUnsentEdit, resumeMemorySync } from "@/features/user/sync/syncService";
import { setMediaServer } from "@/ui/mediaUrl";

/** Runs a task, such as the reset of an account, while neither memory nor sync may write. */
export const withMemoryAndSyncClosed = <T>(task: () => Promise<T>): Promise<T> =>
  withMemoryClosed(() => runWithoutSyncPush(task));

/** Where one feature tells another. Whatever a feature brings to the app as a whole stands in its `join.ts`. */
export function buildBridges(): void {
  setMediaServer(API_BASE_URL);

  joinSession({
    invalidateMemoryScope,
    registerPushDevice: tryRegisterPushDevice,
    removeLegacyInsightCaches: removeLegacySleepInsightCaches,
    resetLocalAccountData,
    resetCloudConsentForAccountSwitch,
    clearCbtiNotifications: clearNotifications,
    sendWaitingPlants: () => sendWaitingPlants(),
    async mergeAuthProfileIntoLocal(hints) {
      // What the server says of the user is older than an edit that it has not seen.
      if (!(await holdsUnsentEdit("profile"))) await mergeAuthProfileIntoLocal(hints);
    },
  });
  registerServerEnergy(expectServerAccount);
  registerPlanReminderSource({
    load: loadCbtiState,
    read() {
      const { ownerId, mode } = getCbtiRuntimeSnapshot();
      const state = getCbtiStateSync();
      // A plan that the user has left is silent at once, whether or not the server knows it yet.
      return { ownerId, mode, state: state.pendingExit ? { ...state, current: null } : state };
    },
  });

  registerConsentEffect(followSpeechConsent);
  registerConsentEffect(followRecognitionConsent);

  // Beside the pillow the phone feels less than a bed does, and takes whoever it watches to lie there.
  subscribeMonitorEpochs(({ motionAvg }) => {
    offerSensorEpoch({ timestamp: Date.now(), inBed: true, motion: Math.min(1, motionAvg) }, TRUST.phone);
  });

  // A phone that watched all night has never left the foreground: this is its return.
  subscribeFinishedSessions(() => {
    void resumeDevices().catch(() => undefined);
    void fetchMorningNight();
    void resumeMemorySync().catch(() => undefined);
  });

  registerNoteEar((note, { isDream, shown = "" }) => {
    const reading = isDream ? "dream" : "words";
    const known = assessDanger(shown, reading)?.urgency;
    if (known && known === assessDanger(note, reading)?.urgency) return false;
    if (hearDanger(note, reading)) return true;
    // Without the cloud notes stay on the phone, and are heard there alone.
    if (getPrivacyConsentSync().cloudHealthSync) void hearWithSecondEar(note, reading);
    return false;
  });
  registerNightWatch(() => getMonitoringState().isMonitoring);
  const planNotices = () => void rescheduleAllLocalNotifications().catch(() => undefined);
  subscribeMonitorStarts(planNotices);
  subscribeFinishedSessions(planNotices);

  registerDiscoverSource({
    isNightPublished: (nightDate) => isNightPublishedOnDiscover(nightDate),
    loadSquad: () => getStoredSquad(),
  });
  registerTonightsRitual(isTonightDone);

  registerRadarReader(async (request) => (await generateRadarSleepAdvice(request)).parsed);

  registerFactLedger(emitUserFacts);
  registerFactSwitch(mayAiUseFact);
  subscribeSavedProfile((profile) => void emitFactsFromProfile(profile).catch(() => undefined));
  subscribeSynthesizedNights((night) => void emitFactsFromSleepNight(night).catch(() => undefined));
  subscribeSavedCheckIns((night, answers) => void emitFactsFromSavedCheckIn(night, answers).catch(() => undefined));
  // Whoever sleeps with a ring may never do a check-in.
  for (const subscribe of [subscribeSavedCheckIns, subscribeSynthesizedNights])
    subscribe(() => void tellOfCloudCopy().catch(() => undefined));

  // Another main device may have measured the same nights.
  subscribeUserDevices(() => void resynthesizeObservationNights().catch(() => undefined));
}
