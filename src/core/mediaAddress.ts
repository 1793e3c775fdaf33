const LOCAL = ["file://", "content://", "blob:", "ph://"];

/** Picture addresses are always stored trimmed, and never in clear text. */
export function normalizeAvatarUri(value: string | null | undefined): string | undefined {
  const address = value?.trim();
  if (!address) return undefined;
  if (address.startsWith("//")) return `https:${address}`;
  return address.startsWith("http://") ? `https://${address.slice("http://".length)}` : address;
}

export const looksLikeAvatarUri = (value: string | null | undefined): boolean =>
  /^(https?:\/\/|\/\/|file:|content:|blob:|ph:\/\/|\/?uploads\/)/i.test(value?.trim() ?? "");

/** Tells emoji and picture apart; some servers put the picture's address into the emoji's field. */
export function splitAvatarFields(
  avatar: string | null | undefined,
  avatarUrl: string | null | undefined,
  fallback = "🌙",
): { avatar: string; avatarUri?: string } {
  const address = [avatarUrl, avatar].find(looksLikeAvatarUri);
  const emoji = looksLikeAvatarUri(avatar) ? fallback : avatar?.trim() || fallback;
  const avatarUri = normalizeAvatarUri(address);
  return { avatar: emoji, ...(avatarUri && { avatarUri }) };
}

/** Names something on this phone, which nobody else can open. */
export const isLocalOnlyMediaUri = (address: string | null | undefined): boolean =>
  LOCAL.some((prefix) => address?.startsWith(prefix));

export function isRemoteMediaUri(address: string | null | undefined): boolean {
  const trimmed = address?.trim() ?? "";
  return !isLocalOnlyMediaUri(trimmed) && /^(https?:\/\/|\/\/|\/?uploads\/)/.test(trimmed);
}

/** An address that a picture view can load; paths of the server are joined to its address. */
export function resolveMediaAddress(address: string | null | undefined, serverUrl: string): string | undefined {
  const normal = normalizeAvatarUri(address);
  if (!normal || !serverUrl) return normal;
  if (normal.startsWith("/")) return `${serverUrl}${normal}`;
  return normal.startsWith("uploads/") ? `${serverUrl}/${normal}` : normal;
}
