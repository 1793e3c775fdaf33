import { asRecord, type JsonRecord } from "@/core/read";
import { callServer } from "@/features/user/account/serverCall";

const ATTEMPTS = 2;
const ANSWER_MS = 16_000;
/** Failures after which there is nothing to gain from a second try. */
const FINAL = ["api_disabled", "no_session", "session_changed", "user_banned"];

/** Tonight's portrait in the server's words, or null. What came too late or broken is asked for once more. */
export async function requestTonightPortrait(body: object): Promise<JsonRecord | null> {
  for (let tries = 0; tries < ATTEMPTS; tries++) {
    const answer = await callServer({ path: "/ai/tonight-portrait", body, access: "any", timeoutMs: ANSWER_MS });
    if (answer.ok && asRecord(answer.data)) return answer.data as JsonRecord;
    if (!answer.ok && (answer.status >= 300 || FINAL.includes(answer.error))) return null;
  }
  return null;
}
