/*
 * Keeps the device's push token in local storage and reports it to the server under the current
 * session. Storing and registering are separate steps: `tryRegisterPushDevice` reads back what
 * `storePushToken` saved and does nothing if no complete token is there. Both server calls go
 * through `send`, which logs a failed answer and returns null.
 */
import { createLog } from "@/core/log";
import { APP_VERSION_LABEL } from "@/features/user/legal/legalConstants";
import { osVersion } from "@/platform/deviceInfo";
import { kv } from "@/platform/kv";
import { isApiEnabled } from "./apiConfig";
import { sendJson } from "./request";
import { ensureApiSession } from "./session";

const log = createLog("push-api");

export interface PushToken {
  platform: string;
  token: string;
  provider?: string;
  vendor?: string;
}

/**
 * Writing and reading both build their keys here, for example `sleep_push_token`. A changed prefix
 * would leave tokens already stored unfound.
 */
const keyOf = (field: keyof PushToken) => `sleep_push_${field}`;

export async function storePushToken(
  platform: string,
  token: string,
  options: { provider?: string; vendor?: string } = {},
): Promise<void> {
  // Drops undefined and empty values, so only real strings reach the storage.
  const fields = Object.entries({ platform, token, ...options }).filter(([, value]) => value);
  await kv.multiSet(fields.map(([field, value]) => [keyOf(field as keyof PushToken), value]));
}

export async function getPushToken(): Promise<PushToken | null> {
  const read = (field: keyof PushToken) => kv.getItem(keyOf(field));
  // The names in the array must keep the order of the destructured variables.
  const [platform, token, provider, vendor] = await Promise.all(
    (["platform", "token", "provider", "vendor"] as const).map(read),
  );
  // Platform and token are useless without each other; provider and vendor may be missing.
  if (!platform || !token) return null;
  return { platform, token, ...(provider && { provider }), ...(vendor && { vendor }) };
}

/** Not by `callServer`: it would open another session for a refused one, which registers the phone again. */
async function send(path: string, body: Record<string, string | undefined>): Promise<unknown> {
  if (!isApiEnabled()) return null;
  // May itself reject; `send` doesn't catch that, so direct callers must.
  const token = await ensureApiSession();
  if (!token) return null;
  const answer = await sendJson({ path, body, token });
  if (typeof answer !== "string" && answer.isOk) return answer.body;
  log.warn(`${path} failed:`, typeof answer === "string" ? answer : answer.status);
  return null;
}

export const registerPushDevice = (
  platform: string,
  token: string,
  extra: { provider?: string; vendor?: string; osVersion?: string; appVersion?: string } = {},
) => send("/push/register", { platform, token, ...extra });

export const unregisterPushDevice = (platform: string, token: string) => send("/push/unregister", { platform, token });

export async function tryRegisterPushDevice(): Promise<void> {
  try {
    const push = await getPushToken();
    if (!push) return;
    const { platform, token, provider, vendor } = push;
    // A provider or vendor that is undefined disappears when the body is turned into JSON.
    await registerPushDevice(platform, token, { provider, vendor, osVersion, appVersion: APP_VERSION_LABEL });
  } catch (failure) {
    // Storage and session errors end here, so a caller can start this without awaiting it.
    log.warn("not registered", failure);
  }
}
