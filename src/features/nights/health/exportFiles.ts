import { cacheDirectory, listDirectory, removeFile, writeFile } from "@/platform/fileSystem";

const EXPORT = /^velmo-health-\d+\.json$/;

/** ECGs lie in the exported files as plain text: none stays longer than it is needed to be shared. */
export async function dropHealthExports(): Promise<void> {
  const folder = cacheDirectory();
  if (!folder) return;
  for (const name of await listDirectory(folder)) if (EXPORT.test(name)) await removeFile(folder + name);
}

/** Writes an export in place of all earlier ones. */
export async function writeHealthExport(text: string): Promise<{ uri: string; name: string }> {
  const folder = cacheDirectory();
  if (!folder) throw new Error("当前设备无法创建导出文件");
  await dropHealthExports();
  const name = `velmo-health-${Date.now()}.json`;
  try {
    await writeFile(folder + name, text);
  } catch {
    await removeFile(folder + name).catch(() => undefined);
    throw new Error("手机存不下导出文件，请先腾出一些空间");
  }
  return { uri: folder + name, name };
}
