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
const TYPES = ["jpg", "jpeg", "png", "webp", "gif"];

const normalizeFileUri = (uri: string) => (uri.startsWith("/") ? `file://${uri}` : uri);

function guessMime(uri: string): string {
  const path = uri.split("?")[0]?.toLowerCase() ?? "";
  const type = TYPES.find((ending) => path.endsWith(`.${ending}`)) ?? "jpeg";
  return `image/${type === "jpg" ? "jpeg" : type}`;
}

let copies = 0;

/** Sends a copy that tells nothing of the photo's making. */
async function uploadCopy(
  picture: Uint8Array,
  fallbackType: string,
  signal?: AbortSignal,
  only?: ApiUserSession,
): Promise<string | null> {
  const session = only ?? (await captureApiUserSession());
  if (!session) return null;
  const { bytes, mimeType = fallbackType } = withoutOrigin(picture);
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
  const { uri: given, mimeType } = typeof image === "string" ? { uri: image, mimeType: undefined } : image;
  const uri = given.trim();
  const known = normalizeFeedImageReference(uri);
  if (known) return known;
  try {
    if (isSvgDreamImage(uri)) return await uploadCopy(await drawSvgPicture(uri), "image/png", signal, only);
    if (!isLocalOnlyMediaUri(uri) && !uri.startsWith("/")) return null;
    const file = await findDreamImage(normalizeFileUri(uri));
    return file && (await uploadCopy(await readFileBytes(file), mimeType || guessMime(uri), signal, only));
  } catch {
    return null;
  }
}

/** One after another up to the first that fails: fewer references than pictures mean that not all went up. */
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
