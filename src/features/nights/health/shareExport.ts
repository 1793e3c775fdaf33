import { wait } from "@/core/async";
import { holdAccount } from "@/features/nights/deviceCore/live/snapshot";
import { shareFile, shareLink } from "@/platform/share";
import { dropHealthExports, writeHealthExport } from "./exportFiles";
import { buildHealthExportBundle, type HealthExportBundle } from "./healthData";

const indent = (value: unknown, by: string) => JSON.stringify(value, null, 2).replaceAll("\n", `\n${by}`);

/** As `JSON.stringify` writes it, but wave by wave: one of them is a text of half a megabyte, and the phone must not stand still. */
export async function writeBundle({ ecgWaves, ...rest }: HealthExportBundle): Promise<string> {
  const text = JSON.stringify(rest, null, 2);
  if (!ecgWaves) return text;
  const waves: string[] = [];
  for (const [id, samples] of Object.entries(ecgWaves)) {
    waves.push(`    ${JSON.stringify(id)}: ${indent(samples, "    ")}`);
    await wait(0);
  }
  const list = waves.length ? `{\n${waves.join(",\n")}\n  }` : "{}";
  return `${text.slice(0, -2)},\n  "ecgWaves": ${list}\n}`;
}

/** Hands the measurements to the phone's share sheet as a file. Fails with what the user should know. */
export async function exportHealthData(includesWaves: boolean): Promise<void> {
  const isSameAccount = holdAccount();
  const text = await writeBundle(await buildHealthExportBundle(includesWaves));
  if (!isSameAccount()) return;
  const { uri, name } = await writeHealthExport(text);
  if (!isSameAccount()) return dropHealthExports();
  if ((await shareFile(uri, "application/json", "导出健康数据包")) || (await shareLink(uri, name))) return;
  throw new Error("当前设备无法分享文件");
}
