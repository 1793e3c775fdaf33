import { asRecord, asText } from "@/core/read";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { type ApiVoiceSession, isApiVoiceSessionCurrent } from "@/features/user/account/captures";
import { sendJson } from "@/features/user/account/request";
import { openVoiceSession } from "./voiceSession";

/** The recogniser that the app's consent to live recognition speaks of. */
export const ALIYUN_STT_CONSENT_REVISION = "aliyun-asr-v1";

const LIMIT_MS = 1400;
const AGE_MS = 30_000;
const SESSION_LIMIT_MS = 15_000;

/** What the server can do beyond whole files. */
export interface VoiceStreamCapabilities {
  ttsStream: boolean;
  asrRealtime: boolean;
  /** What the user must have agreed to for live recognition. */
  asrConsentRevision?: string;
}

interface ForSession<T> {
  session: ApiVoiceSession;
  value: T;
}

const NOTHING: VoiceStreamCapabilities = { ttsStream: false, asrRealtime: false };
let known: (ForSession<VoiceStreamCapabilities> & { expiresAt: number }) | undefined;
let pending: ForSession<Promise<VoiceStreamCapabilities>> | undefined;

const isSame = (a: ApiVoiceSession, b: ApiVoiceSession) =>
  a.generation === b.generation && a.subjectType === b.subjectType && a.subjectId === b.subjectId;

async function fetchCapabilities(session: ApiVoiceSession): Promise<VoiceStreamCapabilities> {
  const answer = await sendJson({ path: "/ai/voice/capabilities", token: session.token, timeoutMs: LIMIT_MS });
  const body = typeof answer !== "string" && answer.isOk && asRecord(answer.body);
  if (!body || !isApiVoiceSessionCurrent(session)) return NOTHING;
  const value = {
    ttsStream: body.ttsStream === true,
    asrRealtime: body.asrRealtime === true,
    asrConsentRevision: asText(body.asrConsentRevision),
  };
  known = { session, value, expiresAt: Date.now() + AGE_MS };
  return value;
}

/** Never rejects; a server that does not answer soon can do nothing more. */
export async function getVoiceStreamCapabilities(session: ApiVoiceSession): Promise<VoiceStreamCapabilities> {
  if (!isApiEnabled() || !isApiVoiceSessionCurrent(session)) return NOTHING;
  if (known && isSame(known.session, session) && Date.now() < known.expiresAt) return known.value;
  if (pending && isSame(pending.session, session)) return pending.value;
  const mine = { session, value: fetchCapabilities(session) };
  pending = mine;
  const value = await mine.value;
  if (pending === mine) pending = undefined;
  return value;
}

/** What is known already, at once. */
export function peekVoiceStreamCapabilities(): VoiceStreamCapabilities {
  const isUsable = known && Date.now() < known.expiresAt && isApiVoiceSessionCurrent(known.session);
  return known && isUsable ? known.value : NOTHING;
}

/** Asks ahead, so that a later peek finds an answer. */
export async function warmVoiceStreamCapabilities(): Promise<void> {
  const session = await openVoiceSession(SESSION_LIMIT_MS).catch(() => null);
  if (session) await getVoiceStreamCapabilities(session);
}
