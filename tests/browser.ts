import { execFile } from "node:child_process";
import { existsSync, rmSync } from "node:fs";
import { mkdtemp } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { promisify } from "node:util";
import packed from "@sparticuz/chromium";

const ROOT = new URL("..", import.meta.url).pathname;
/** Under this name the workers of a run are told where its browser lies. */
const UNPACKED = "VELMO_UNPACKED_BROWSER";
const UNPACK = 'import packed from "@sparticuz/chromium"; await packed.executablePath();';

/** One that stands on the machine or is named in a setting. CI runs what a new machine runs. */
function findInstalled(): string | undefined {
  if (process.env.CI) return undefined;
  const names = ["chromium", "chromium-browser", "google-chrome", "chrome"];
  const folders = (process.env.PATH ?? "").split(delimiter);
  const known = [process.env.CHROMIUM, ...folders.flatMap((folder: string) => names.map((name) => join(folder, name)))];
  return known.find((path) => path && existsSync(path));
}

/**
 * Unpacks the browser that comes with the project, where no other stands. Once a run, before anybody starts it: one that
 * is still being written can't be started. Its package takes whatever lies in the folder for temporary files, be it half a
 * browser, so that each run has a folder of its own.
 */
export async function setup(): Promise<void> {
  if (findInstalled()) return;
  const folder = await mkdtemp(join(tmpdir(), "velmo-browser-"));
  process.once("exit", () => rmSync(folder, { recursive: true, force: true }));
  const surroundings = { cwd: ROOT, env: { ...process.env, TMPDIR: folder } };
  await promisify(execFile)(process.execPath, ["--input-type=module", "--eval", UNPACK], surroundings);
  process.env[UNPACKED] = join(folder, "chromium");
}

export async function findBrowser(): Promise<{ executablePath: string; args: string[] }> {
  const installed = findInstalled();
  if (installed) return { executablePath: installed, args: [] };
  if (!process.env[UNPACKED]) await setup();
  // Made for the smallest of machines: everything in one process, which breaks with a second phone in it.
  // And a graphics chip in software, which takes three cores to draw what a plain canvas does with half of one.
  const args = packed.args.filter(
    (arg) => !/^--(single-process|no-zygote|.*gpu.*|use-gl=.*|use-angle=.*|enable-unsafe-swiftshader)$/.test(arg),
  );
  return { executablePath: process.env[UNPACKED] ?? "", args: [...args, "--disable-gpu"] };
}
