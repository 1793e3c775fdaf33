/*
 * Reads a token's payload on the phone: its holder, its expiry and the key of the data it opens.
 * An unreadable token counts as an empty payload, so callers get null or false instead of an
 * exception.
 */
import { asNumber, asRecord, asText, type JsonRecord, parseJson } from "@/core/read";
import { base64ToBytes } from "@/platform/base64";
import { NO_SESSION } from "./insightScope";

export type ApiSubjectType = "guest" | "user";

export interface TokenSubject {
  sub: string | null;
  type: ApiSubjectType | null;
}

const EXPIRY_MARGIN_SECONDS = 300;

/** What the token says of itself. Never verified here: the server decides what a token is worth. */
function payloadOf(token: string | null): JsonRecord {
  const segment = token?.split(".")[1];
  if (!segment) return {};
  try {
    const base64 = segment.replace(/-/g, "+").replace(/_/g, "/");
    // The segment comes without padding, so 6 characters, for example, are filled up to 8 before
    // decoding.
    const bytes = base64ToBytes(base64.padEnd(Math.ceil(base64.length / 4) * 4, "="));
    return asRecord(parseJson(new TextDecoder().decode(bytes))) ?? {};
  } catch {
    return {};
  }
}

export function peekTokenSubject(token: string | null): TokenSubject {
  const { sub, type } = payloadOf(token);
  return { sub: asText(sub) || null, type: type === "guest" || type === "user" ? type : null };
}

export function isTokenExpired(token: string, marginSeconds = EXPIRY_MARGIN_SECONDS): boolean {
  const expiry = asNumber(payloadOf(token).exp);
  // With the margin of 300, an exp of 1300 counts as expired from second 1000 on; a token without
  // exp never does.
  return expiry !== undefined && Date.now() >= (expiry - marginSeconds) * 1000;
}

/** Whose data a token opens; null when it names nobody. */
export function insightOwnerKey(token: string | null): string | null {
  if (!token) return NO_SESSION;
  const { sub, type } = peekTokenSubject(token);
  return sub && type ? `${type}:${sub}` : null;
}
