import { createLog } from "@/core/log";
import { asRecord, type JsonRecord } from "@/core/read";
import { callServer } from "@/features/user/account/serverCall";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";

const log = createLog("night-school-api");

/** What troubles somebody's sleep, and what he tries against it, is health data, and every call here names it. */
export const mayMeetClassmates = async (): Promise<boolean> => (await loadPrivacyConsent()).cloudHealthSync;

/** Asks the class's server; nothing without the consent, an answer or a yes. */
export async function callClass(path: `night-${string}`, body?: object): Promise<JsonRecord | undefined> {
  if (!(await mayMeetClassmates())) return undefined;
  const answer = await callServer({
    path: `/social/${path}`,
    access: "any",
    ...(body && { method: "POST" as const, body }),
  });
  if (answer.ok) return asRecord(answer.data);
  if (answer.status > 0 && answer.error !== "user_banned") log.warn(path.split("?")[0], "failed:", answer.status);
  return undefined;
}
