import { localClock } from "@/core/time";
import { loadPrivacyConsent, updatePrivacyConsent } from "@/features/user/consent/consentStore";
import {
  canUseCloudNeuralTts,
  canUseCloudVoiceStt,
  canUseRealtimeVoiceStt,
  hasCloudVoiceConsentDecision,
  type VoiceConsentKind,
} from "@/features/user/consent/gates";

export type { VoiceConsentKind };

type PromptHost = (kind: VoiceConsentKind) => void;

interface Prompt {
  kind: VoiceConsentKind;
  answer: Promise<boolean>;
  settle(isGranted: boolean): void;
}

/** What each kind asks for, and how it is known to be given. */
export const VOICE_CONSENTS = {
  stt: { field: "cloudVoiceStt", flow: "voice_stt", isGranted: canUseCloudVoiceStt },
  realtime_stt: { field: "cloudRealtimeStt", flow: "voice_stt_realtime", isGranted: canUseRealtimeVoiceStt },
  tts: { field: "cloudNeuralTts", flow: "voice_tts", isGranted: canUseCloudNeuralTts },
} as const;

let host: PromptHost | undefined;
let pending: Prompt | undefined;
/** Closing the sheet decides nothing, but Velmo's every reply would ask again until the app's next start. */
let isSpeechPostponed = false;
const EVENING = 21;
const MORNING = 7;

/** In bed nobody reads conditions: the phone's own voice does, and the question waits for the day. */
function isBedtime(): boolean {
  const { hour } = localClock();
  return hour >= EVENING || hour < MORNING;
}

function openPrompt(kind: VoiceConsentKind, show: PromptHost): Promise<boolean> {
  let settle: Prompt["settle"] = () => {};
  const answer = new Promise<boolean>((resolve) => {
    settle = resolve;
  });
  pending = { kind, answer, settle };
  show(kind);
  return answer;
}

/** Whether the user allows this use of the cloud; asks when it was never decided. A refusal is not asked about again. */
export async function requestVoiceCloudConsent(kind: VoiceConsentKind): Promise<boolean> {
  await loadPrivacyConsent();
  if (VOICE_CONSENTS[kind].isGranted()) return true;
  if (hasCloudVoiceConsentDecision(kind) || !host) return false;
  if (kind === "tts" && (isSpeechPostponed || isBedtime())) return false;
  if (!pending) return openPrompt(kind, host);
  return pending.kind === kind ? pending.answer : false;
}

export function resolveVoiceConsentPrompt(kind: VoiceConsentKind, isGranted: boolean): void {
  if (pending?.kind !== kind) return;
  const { settle } = pending;
  pending = undefined;
  if (kind === "tts" && !isGranted) isSpeechPostponed = true;
  settle(isGranted);
}

/** For a host whose prompt does not save the decision by itself. */
export async function completeVoiceConsentPrompt(kind: VoiceConsentKind, isGranted: boolean): Promise<void> {
  await updatePrivacyConsent({ [VOICE_CONSENTS[kind].field]: isGranted });
  resolveVoiceConsentPrompt(kind, isGranted);
}

/** One place of the app shows the prompts. */
export function registerVoiceConsentPromptHost(next: PromptHost): () => void {
  host = next;
  isSpeechPostponed = false;
  return () => {
    if (host !== next) return;
    host = undefined;
    if (pending) resolveVoiceConsentPrompt(pending.kind, false);
  };
}
