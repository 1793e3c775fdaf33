import { captureApiVoiceSession } from "@/features/user/account/captures";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseCloudNeuralTts } from "@/features/user/consent/gates";
import { getNativeVoicePcm } from "@/platform/voicePcm";
import { getVoiceStreamCapabilities } from "../voiceCapabilities";
import { requestVoiceCloudConsent } from "../voiceConsent";
import { getEffectiveVoiceConfig } from "../voicePrefs";
import { waitForVoiceTask } from "../voiceTask";
import type { NeuralSpeechContext } from "./chunkAudio";
import { CANCELLED, type SpeechEnd, type SpeechJob } from "./speechJob";
import { currentTtsRenderProfile, isNeuralTtsAvailable } from "./ttsHealth";
import type { EffectiveVoiceConfig } from "./voiceStyles";

/** With which voice a speech is read. */
export interface SpeechVoice {
  voice: EffectiveVoiceConfig;
  /** Without it the phone's own voice speaks. */
  neural?: NeuralSpeechContext;
  isStreaming: boolean;
  /** Why the cloud's voice is missing although it was wanted. */
  missing?: "session" | "consent_denied";
}

const mayStream = ({ options, story, scene, bookmark }: SpeechJob): boolean =>
  Boolean(options.manualChat) && !story && scene === "chat" && !bookmark?.seconds && getNativeVoicePcm() !== null;

async function openCloudVoice(job: SpeechJob, voice: EffectiveVoiceConfig): Promise<SpeechVoice | null> {
  const { task, bookmark, scene, id } = job;
  const session = await task.bindCloud();
  if (!session) return null;
  const answers = Promise.all([
    bookmark?.profile ?? currentTtsRenderProfile(),
    mayStream(job) ? getVoiceStreamCapabilities(session) : undefined,
  ]);
  const [profile, capabilities] = (await waitForVoiceTask(answers, task.signal)) ?? [];
  if (!profile) return null;
  job.profile = profile;
  return {
    voice,
    neural: { task, session, profile, voice, scene, playbackId: id, madeUrls: new Set() },
    isStreaming: capabilities?.ttsStream === true && profile.provider === "xiaomi",
  };
}

/** Asks only somebody who has just pressed something: a reply that is read by itself must not be covered by a sheet. */
async function mayUseCloud({ scene, options }: SpeechJob): Promise<boolean> {
  if (scene !== "chat" || options.manualChat) return requestVoiceCloudConsent("tts");
  await loadPrivacyConsent();
  return canUseCloudNeuralTts();
}

/** The cloud's voice where the user wants and allows it and the server answers, else the phone's own. */
export async function chooseVoice(job: SpeechJob): Promise<SpeechVoice | SpeechEnd> {
  const { task, bookmark } = job;
  job.reportSession = await captureApiVoiceSession().catch(() => null);
  const voice = bookmark?.voice ?? (await getEffectiveVoiceConfig());
  if (!task.isCurrent()) return CANCELLED;
  const isWanted = bookmark?.engine !== "native" && voice.useNeuralTts && isNeuralTtsAvailable();
  const isAllowed = isWanted && (await waitForVoiceTask(mayUseCloud(job), task.signal)) === true;
  if (!task.isCurrent()) return CANCELLED;
  const cloud = isAllowed ? await openCloudVoice(job, voice) : null;
  if (!task.isCurrent()) return CANCELLED;
  if (cloud) return cloud;
  if (bookmark?.engine === "neural") return { status: "blocked", reason: "voice_session_unavailable" };
  return { voice, isStreaming: false, missing: isWanted ? (isAllowed ? "session" : "consent_denied") : undefined };
}
