import { withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { isLocalOnlyMediaUri } from "@/core/mediaAddress";
import { asRecord, parseJson } from "@/core/read";
import { MINUTE_MS } from "@/core/time";
import { findDreamImage, isSvgDreamImage } from "@/features/mind/dreams/pictures/pictureFiles";
import { API_BASE_URL, isApiEnabled } from "@/features/user/account/apiConfig";
import { type ApiUserSession, captureApiUserSession, isApiUserSessionCurrent } from "@/features/user/account/captures";
import { cacheDirectory, readFileBytes, removeFile, uploadFile, writeFile } from "@/platform/fileSystem";
import { drawSvgPicture } from "./drawnPictures";
import { normalizeFeedImageReference } from "./imageReferences";
import { withoutOrigin } from "./pictureBytes";

export interface PickedImage {
  uri: string;
  mimeType?: string;
}

const log = createLog("upload");
const LIMIT_MS = MINUTE_MS;

const uriOf = (image: PickedImage | string) => (typeof image === "string" ? image : image.uri).trim();
const normalizeFileUri = (uri: string) => (uri.startsWith("/") ? `file://${uri}` : uri);

/** A picture's bytes. What the phone made itself is drawn first; null for what doesn't lie on the phone. */
async function readPicture(uri: string): Promise<Uint8Array | null> {
  if (isSvgDreamImage(uri)) return drawSvgPicture(uri);
  if (!isLocalOnlyMediaUri(uri) && !uri.startsWith("/")) return null;
  const file = await findDreamImage(normalizeFileUri(uri));
  return file ? readFileBytes(file) : null;
}

let copies = 0;

/** Sends a copy that tells nothing of the photo's making. */
async function uploadCopy(picture: Uint8Array, signal?: AbortSignal, only?: ApiUserSession): Promise<string | null> {
  const session = only ?? (await captureApiUserSession());
  if (!session) return null;
  const { bytes, mimeType } = withoutOrigin(picture);
  if (!mimeType) return null;
  copies += 1;
  const copy = `${cacheDirectory()}social-${Date.now()}-${copies}.${mimeType.split("/")[1]}`;
  const stop = new AbortController();
  const giveUp = () => stop.abort();
  signal?.addEventListener("abort", giveUp);
  try {
    await writeFile(copy, bytes);
    if (signal?.aborted || !(await isApiUserSessionCurrent(session))) return null;
    const upload = uploadFile(`${API_BASE_URL}/social/uploads/images`, copy, {
      headers: { Authorization: `Bearer ${session.token}` },
      mimeType,
      signal: stop.signal,
    });
    const { status, body } = await withTimeLimit(upload, LIMIT_MS);
    if (status >= 200 && status < 300) return normalizeFeedImageReference(asRecord(parseJson(body))?.url) ?? null;
    log.warn("native failed:", status, body.slice(0, 200));
    return null;
  } finally {
    giveUp();
    signal?.removeEventListener("abort", giveUp);
    await removeFile(copy).catch(() => undefined);
  }
}

/** Answers the server's reference to the picture, or null. Never rejects. `only`: it goes up under no other session. */
export async function uploadSocialImage(
  image: PickedImage | string,
  signal?: AbortSignal,
  only?: ApiUserSession,
): Promise<string | null> {
  if (!isApiEnabled()) return null;
  const uri = uriOf(image);
  const known = normalizeFeedImageReference(uri);
  if (known) return known;
  try {
    const picture = await readPicture(uri);
    return picture && (await uploadCopy(picture, signal, only));
  } catch {
    return null;
  }
}

/** Whether a picture has a known form. What others tell of their making nobody here can know: they aren't sent. */
export async function isKnownForm(image: PickedImage | string): Promise<boolean> {
  const uri = uriOf(image);
  const picture = isSvgDreamImage(uri) ? null : await readPicture(uri).catch(() => null);
  return !picture || withoutOrigin(picture).mimeType !== undefined;
}

/** Sends the pictures in turn up to the first that fails: fewer references than pictures mean that not all went up. */
export async function uploadSocialImages(
  images: readonly (PickedImage | string)[],
  signal?: AbortSignal,
  only?: ApiUserSession,
): Promise<string[]> {
  const references: string[] = [];
  for (const image of images) {
    const reference = signal?.aborted ? null : await uploadSocialImage(image, signal, only);
    if (!reference) break;
    references.push(reference);
  }
  return references;
}
