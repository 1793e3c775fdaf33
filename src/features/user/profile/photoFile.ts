import { copyFile, documentDirectory, listDirectory, makeDirectory, removeFile } from "@/platform/fileSystem";

const FOLDER = "profile-photo/";
const ownFolder = () => {
  const documents = documentDirectory();
  return documents && documents + FOLDER;
};

/** The phone moves the app's folder with an update: of a stored address only the end still counts. */
export function currentPhotoAddress(address: string | undefined): string | undefined {
  const folder = ownFolder();
  const name = address?.split(`/${FOLDER}`)[1];
  return folder && name ? folder + name : address;
}

/** A picked picture lies in a cache that the phone may empty: copies it to where it stays, and answers that address. */
export async function keepPhoto(address: string): Promise<string> {
  const folder = ownFolder();
  // A browser's picture lives in its memory alone.
  if (!folder || address.startsWith(folder) || address.startsWith("blob:")) return address;
  await makeDirectory(folder);
  const kept = `${folder}${Date.now()}${/\.\w+$/.exec(address)?.[0] ?? ""}`;
  await copyFile(address, kept);
  return kept;
}

/** Removes every kept photo but this one. */
export async function dropPhotos(kept?: string): Promise<void> {
  const folder = ownFolder();
  const files = folder ? (await listDirectory(folder)).map((name) => folder + name) : [];
  for (const file of files) if (file !== kept) await removeFile(file);
}
