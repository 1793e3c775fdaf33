import { isRemoteDreamImageUri } from "@/features/mind/dreams/pictures/pictureFiles";
import { isKnownForm, type PickedImage, uploadSocialImages } from "@/features/play/social/posts/uploadImages";
import type { ApiUserSession } from "@/features/user/account/captures";
import { alert } from "@/platform/alert";
import { cacheDirectory, downloadFile, removeFile } from "@/platform/fileSystem";
import { pickPictures } from "@/platform/imagePicker";
import { showToast } from "@/ui/Toast";
import type { Tell } from "../feedState";
import { changeDraft, changeKept, type DraftPhoto, drafts, type PublishDraft } from "./drafts";
import { MOST_PHOTOS } from "./options";

/** Puts photos into the draft that is open, unless another one has taken its place meanwhile. */
export async function pickPhotos(): Promise<void> {
  const { id, selectedPhotos } = drafts.get().open;
  const room = MOST_PHOTOS - selectedPhotos.length;
  if (room <= 0) return alert("最多9张", "你已达到图片数量上限");
  const picked = await pickPictures(room).catch(() => null);
  if (!picked) return showToast("没有打开相册，请再试一次");
  const { open } = drafts.get();
  if (open.id === id) changeDraft({ selectedPhotos: [...open.selectedPhotos, ...picked].slice(0, MOST_PHOTOS) });
}

export function removePhoto(index: number): void {
  const { selectedPhotos } = drafts.get().open;
  changeDraft({ selectedPhotos: selectedPhotos.filter((_, at) => at !== index) });
}

/** The uploads of drafts whose photos are on their way. */
const uploads = new Map<string, AbortController>();
export const stopUpload = (draftId: string): void => uploads.get(draftId)?.abort();

const STALL_MS = 15_000;

/** The server keeps only what was uploaded to it: a dream that it painted itself is fetched from there first. */
async function findPicture(photo: DraftPhoto, copy: string): Promise<PickedImage | string> {
  const { uri, reference } = photo;
  if (reference || !cacheDirectory() || !isRemoteDreamImageUri(uri)) return reference ?? photo;
  await downloadFile(uri, copy, STALL_MS);
  return { uri: copy };
}

/** The server's names for the draft's photos; undefined when not all of them are there, and the user knows why. */
export async function uploadPhotos(
  { id, selectedPhotos }: PublishDraft,
  tell: Tell,
  session: ApiUserSession,
): Promise<string[] | undefined> {
  if (!selectedPhotos.length) return [];
  const stop = new AbortController();
  uploads.set(id, stop);
  tell("正在上传图片…");
  const copies = selectedPhotos.map((_, index) => `${cacheDirectory()}shared-${Date.now()}-${index}.png`);
  const find = (photo: DraftPhoto, index: number) => findPicture(photo, copies[index] ?? "").catch(() => "");
  const pictures = await Promise.all(selectedPhotos.map(find));
  const images = await uploadSocialImages(pictures, stop.signal, session);
  uploads.delete(id);
  const missing = pictures[images.length];
  const isForeign = missing !== undefined && !stop.signal.aborted && !(await isKnownForm(missing));
  for (const copy of copies) void removeFile(copy).catch(() => undefined);
  // What has arrived needn't go up again, whatever becomes of the post.
  const withReference = (photo: DraftPhoto, index: number) => {
    const reference = images[index] ?? photo.reference;
    return reference ? { ...photo, reference } : photo;
  };
  changeKept(id, { selectedPhotos: selectedPhotos.map(withReference) });
  if (missing === undefined && !stop.signal.aborted) return images;
  const why = isForeign
    ? `第 ${images.length + 1} 张图片的格式发不了，换一张再试，草稿已保留`
    : "图片未全部上传成功，草稿已保留";
  tell(stop.signal.aborted ? "还没有发布，草稿已保留" : why);
  return undefined;
}
