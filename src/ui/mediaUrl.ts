import { isLocalOnlyMediaUri, resolveMediaAddress } from "@/core/mediaAddress";

export { isLocalOnlyMediaUri, isRemoteMediaUri } from "@/core/mediaAddress";

let serverUrl = "";

/** The server names its pictures by paths; the app says at its start where they lie. */
export function setMediaServer(url: string): void {
  serverUrl = url;
}

export const resolveMediaUrl = (address: string | null | undefined): string | undefined =>
  resolveMediaAddress(address, serverUrl);

/** Leaves out what only this phone can open. */
export const resolveMediaUrls = (addresses: readonly (string | null | undefined)[]): string[] =>
  addresses
    .map(resolveMediaUrl)
    .filter((address) => address !== undefined && !isLocalOnlyMediaUri(address)) as string[];
