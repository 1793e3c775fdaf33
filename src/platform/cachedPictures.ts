import { cacheDirectory, listDirectory, removeFile } from "./fileSystem";

/** The picker's copies, which an iPhone leaves in the cache itself, and what was drawn or copied for sharing. */
const PICTURE = /^(?:[\da-f-]{36}|\w+_\d{13}|(?:social|shared)-\d{13}-\d+)\.(?:png|jpe?g|gif|webp|heic|bmp)$/i;

/** Pictures that were picked or made for sharing: the phone may keep its cache for years, with the places in it. */
export async function dropCachedPictures(): Promise<void> {
  const cache = cacheDirectory();
  if (!cache) return;
  const picked = (await listDirectory(`${cache}ImagePicker/`)).map((name) => `${cache}ImagePicker/${name}`);
  const others = (await listDirectory(cache)).filter((name) => PICTURE.test(name)).map((name) => cache + name);
  for (const picture of [...picked, ...others]) await removeFile(picture);
}
