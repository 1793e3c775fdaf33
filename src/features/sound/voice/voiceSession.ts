import { withTimeLimit } from "@/core/async";
import { type ApiVoiceSession, captureApiVoiceSession } from "@/features/user/account/captures";
import { openCaller } from "@/features/user/account/serverCaller";

/** The session for cloud work. A guest whose first start found no server gets his here, if the server answers in time. */
export async function openVoiceSession(limitMs: number): Promise<ApiVoiceSession | null> {
  await withTimeLimit(openCaller("any"), limitMs).catch(() => null);
  return captureApiVoiceSession();
}
