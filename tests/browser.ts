import { execFile } from "node:child_process";
import { existsSync, rmSync } from "node:fs";
import { mkdtemp } from "node:fs/promises";
import { homedir, tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { fileURLToPath } from "node:url";
import { promisify } from "node:util";
import packed from "@sparticuz/chromium";

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));
/** Under this name the workers of a run are told where its browser lies. */
const UNPACKED = "VELMO_UNPACKED_BROWSER";
const UNPACK = 'import packed from "@sparticuz/chromium"; await packed.executablePath();';

const isLinux = process.platform === "linux";
/** Where Chrome lies once it is installed on a Mac or under Windows, in the program folders of all users and of one. */
const CHROME_PLACES: Readonly<Record<string, readonly string[]>> = {
  darwin: ["/Applications", `${homedir()}/Applications`].flatMap((folder) =>
    ["Google Chrome", "Chromium"].map((name) => `${folder}/${name}.app/Contents/MacOS/${name}`),
  ),
  win32: [process.env.PROGRAMFILES, process.env["PROGRAMFILES(X86)"], process.env.LOCALAPPDATA].map(
    (folder) => `${folder}\\Google\\Chrome\\Application\\chrome.exe`,
  ),
};

/** A browser that stands on the machine or is named in a setting. CI on Linux runs what a new machine runs. */
function findInstalled(): string | undefined {
  if (process.env.CI && isLinux) return undefined;
  const names = ["chromium", "chromium-browser", "google-chrome", "chrome"];
  const folders = (process.env.PATH ?? "").split(delimiter);
  const known = [
    process.env.CHROMIUM,
    ...folders.flatMap((folder: string) => names.map((name) => join(folder, name))),
    ...(CHROME_PLACES[process.platform] ?? []),
  ];
  const installed = known.find((path) => path && existsSync(path));
  if (!installed && !isLinux) throw new Error("Journeys need Chrome here: install it, or name one in CHROMIUM");
  return installed;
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
  const surroundings = { cwd: here(".."), env: { ...process.env, TMPDIR: folder } };
  await promisify(execFile)(process.execPath, ["--input-type=module", "--eval", UNPACK], surroundings);
  process.env[UNPACKED] = join(folder, "chromium");
}

/** The characters' widths decide what fits: on Linux they are those of the project's own fonts, whatever the machine has. */
const env = { ...process.env, ...(isLinux && { FONTCONFIG_FILE: here("fonts.conf") }) };

export async function findBrowser(): Promise<{ executablePath: string; args: string[]; env: NodeJS.ProcessEnv }> {
  const installed = findInstalled();
  if (installed) return { executablePath: installed, args: [], env };
  if (!process.env[UNPACKED]) await setup();
  // The packed browser's own settings are made for the smallest of machines: everything in one process, which breaks
  // with a second phone in it. And a graphics chip in software, which takes three cores to draw what a plain canvas
  // does with half of one.
  const args = packed.args.filter(
    (arg) => !/^--(single-process|no-zygote|.*gpu.*|use-gl=.*|use-angle=.*|enable-unsafe-swiftshader)$/.test(arg),
  );
  return { executablePath: process.env[UNPACKED] ?? "", args: [...args, "--disable-gpu"], env };
}
