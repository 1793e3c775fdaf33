import { createLog } from "@/core/log";
import { asRecord, asText } from "@/core/read";
import { type ApiUserSession, isApiUserSessionCurrent } from "./captures";
import { endLostUserSession } from "./session";

const log = createLog("sleep-api");

/** True when the server says that the user is banned; his session is then over. A stale capture decides nothing. */
export async function handleBannedApiResponse(
  answer: { status: number; body: unknown },
  session?: ApiUserSession,
): Promise<boolean> {
  const body = asRecord(answer.body);
  if (answer.status !== 403 || body?.error !== "user_banned") return false;
  if (session && !(await isApiUserSessionCurrent(session))) return false;
  await endLostUserSession();
  log.warn("user banned:", asText(body.message) ?? "账号已被封禁");
  return true;
}
