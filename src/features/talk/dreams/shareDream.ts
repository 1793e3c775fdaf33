import { findDreamImage } from "@/features/mind/dreams/pictures/pictureFiles";
import { buildDreamMomentsIntent, type SharedDream } from "@/features/talk/intents/shareDrafts";
import { toDiscover } from "@/features/talk/intents/toDiscover";

/** Shares a dream with the pictures that this phone has: no other could go along. */
export async function shareDream(dream: SharedDream): Promise<void> {
  const found = await Promise.all(dream.imageUris.map((uri) => findDreamImage(uri).catch(() => null)));
  const imageUris = found.filter((uri) => uri !== null);
  toDiscover(buildDreamMomentsIntent({ ...dream, imageUris }), "已带到发现页，确认后即可发朋友圈");
}
