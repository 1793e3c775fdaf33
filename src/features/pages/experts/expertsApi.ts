import { fnv1a32 } from "@/core/hash";
import { asArray, asListOf, asRecord, asText } from "@/core/read";
import { shanghaiClock } from "@/core/time";
import { type Asker, callServerFor, holdAsker } from "@/features/user/account/asker";
import { callServer } from "@/features/user/account/serverCall";
import { readConsultation, readExpert } from "./expertRecords";
import type { Expert, ExpertConsultation, PreferredTime } from "./types";

const TIMEOUT_MS = 15_000;
export const NO_NETWORK = "网络不可用，请稍后再试";
/** What went wrong on the way, and is nothing that the server says. */
const ON_THE_WAY = ["no_session", "session_changed", "timeout", "network", "api_disabled", "user_banned"];

export interface ConsultationRequest {
  expertId: string;
  question: string;
  preferredTime: PreferredTime;
  privacyConsent: true;
}

export async function fetchPublishedExperts(): Promise<Expert[] | null> {
  const answer = await callServer({ path: "/experts", access: "none", timeoutMs: TIMEOUT_MS });
  return (answer.ok && asListOf(asRecord(answer.data)?.experts, readExpert)) || null;
}

/** The same words on the same day are the same question, also after the app has been ended: it is asked once. */
function keyOf(request: ConsultationRequest): string {
  const text = JSON.stringify(request);
  return `question:${shanghaiClock().date}:${text.length}:${fnv1a32(text)}`;
}

export async function createExpertConsultation(
  body: ConsultationRequest,
  asker?: Asker,
): Promise<{ consultation: ExpertConsultation } | { consultation: null; error: string }> {
  const path = "/experts/consultations";
  const call = {
    path,
    method: "POST",
    body,
    headers: { "Idempotency-Key": keyOf(body) },
    timeoutMs: TIMEOUT_MS,
  } as const;
  const answer = await callServerFor(asker ?? (await holdAsker()), call);
  const data = asRecord(answer.data);
  if (!answer.ok) {
    const isLost = !answer.status || ON_THE_WAY.includes(answer.error);
    // Some servers put their words where others have a code such as "server_error".
    const said = [data?.message, data?.error].map(asText).find((words) => words && !/^[\w.-]+$/.test(words));
    return { consultation: null, error: isLost ? NO_NETWORK : said || "预约提交失败，请稍后再试" };
  }
  const consultation = readConsultation(data?.consultation ?? data?.request ?? data);
  return consultation ? { consultation } : { consultation: null, error: "服务器返回的数据不完整" };
}

/** The user's questions, the newest first; null when they can't be read now. */
export async function fetchMyExpertConsultations(): Promise<ExpertConsultation[] | null> {
  const answer = await callServer({ path: "/experts/consultations", access: "any", timeoutMs: TIMEOUT_MS });
  if (!answer.ok) return null;
  const data = asRecord(answer.data);
  const list = asArray(data?.consultations ?? data?.requests) ?? [];
  return list
    .flatMap((entry) => readConsultation(entry) ?? [])
    .sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt));
}
