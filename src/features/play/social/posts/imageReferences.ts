import { asArray, asText } from "@/core/read";
import { API_BASE_URL } from "@/features/user/account/apiConfig";
import type { DisplayedImage } from "./types";

const LONGEST = 2048;
const UPLOAD = /^\/?(uploads(?:\/[^/?#]+)+(?:\?[^#]*)?)$/;
const ADDRESS = /^(?:https?:)?\/\/([^/?#@]+(?:[/?#].*)?)$/i;
/** One or two dots lead out of the folder, and an encoded slash makes two parts of one. */
const LEADS_AWAY = /^(?:\.|%2e){1,2}$|%2f|%5c/i;

function normalizeAddress(address: string): string | undefined {
  try {
    const { href, hostname } = new URL(address);
    return hostname ? href : undefined;
  } catch {
    return undefined;
  }
}

/** The one form in which a post may name a picture: a path of our own server, or an https address. */
export function normalizeFeedImageReference(value: unknown): string | undefined {
  const text = asText(value)
    ?.trim()
    .replace(/^\/(?=https?:\/\/)/i, "");
  if (!text || text.length > LONGEST || /[\s\u0085\\]/.test(text)) return undefined;
  const upload = UPLOAD.exec(text)?.[1];
  if (upload)
    return upload
      .split("?")[0]
      ?.split("/")
      .some((part) => LEADS_AWAY.test(part))
      ? undefined
      : `/${upload}`;
  const address = ADDRESS.exec(text)?.[1];
  return address && normalizeAddress(`https://${address}`);
}

/** The post's pictures as a view can load them. */
export const resolveFeedImages = (value: unknown): readonly DisplayedImage[] =>
  (asArray(value) ?? []).flatMap((entry) => {
    const reference = normalizeFeedImageReference(entry);
    if (!reference) return [];
    if (!reference.startsWith("/")) return { uri: reference };
    return API_BASE_URL ? { uri: API_BASE_URL + reference } : [];
  });
