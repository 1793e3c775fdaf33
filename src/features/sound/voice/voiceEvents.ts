import { isApiEnabled } from "@/features/user/account/apiConfig";
import { type ApiVoiceSession, isApiVoiceSessionCurrent } from "@/features/user/account/captures";
import { openRequest } from "@/features/user/account/request";

const LIMIT_MS = 5000;

/** How one speech or recognition job went; what is not known is left out. */
export interface ClientVoiceEvent {
  outcome: string;
  reasonCode?: string;
  scene?: string;
  engine?: string;
  requestId?: string;
  units?: number;
  latencyMs?: number;
  firstAudioMs?: number;
  firstTranscriptMs?: number;
  providerId?: string;
  configVersion?: string;
}

/** Sent in the background; when it can't be sent, it is dropped. */
export function reportClientVoiceEvent(event: ClientVoiceEvent, session: ApiVoiceSession | null | undefined): void {
  if (!isApiEnabled() || !session || !isApiVoiceSessionCurrent(session)) return;
  void openRequest({ path: "/ai/voice/events", body: event, token: session.token, timeoutMs: LIMIT_MS }).then(
    (answer) => typeof answer !== "string" && answer.release(),
  );
}
