import { createRequire } from "node:module";
import { fileURLToPath } from "node:url";
import type { Database } from "@/platform/database";
import type { KeyValueStore } from "@/platform/kv.types";
import type * as App from "./lossApp";

/** What the test gives to the app in place of its screens and of the phone's storage. */
export interface Surroundings {
  openDatabase(name: string): Promise<Database>;
  keyValueStore: { store: KeyValueStore };
  secureStore: { store: KeyValueStore };
  /** Hears whatever the app tells its user without being asked. */
  notify(text: string): void;
}
export type StartApp = (surroundings: Surroundings) => typeof App;

const require = createRequire(import.meta.url);
const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

const STAND_INS: Record<string, string> = {
  "/src/platform/database.ts": "export const { openDatabase } = surroundings;",
  "/simulator/storage.ts": "export const { keyValueStore, secureStore } = surroundings;",
  "/src/platform/alert.web.tsx": "export const alert = surroundings.notify;",
  "/src/ui/Toast.tsx": "export const showToast = surroundings.notify;",
};
const standInFor = (file: string): string | undefined =>
  Object.entries(STAND_INS).find(([ending]) => file.endsWith(ending))?.[1] ??
  (/\/src\/.*\.tsx$/.test(file) ? "export default () => null;" : undefined);

/**
 * Builds the app without its screens into one function, which starts it anew each time: loading its modules one by one
 * would take most of the test's time.
 */
export async function buildApp(): Promise<StartApp> {
  const { build } = require("vite") as typeof import("vite");
  const built = await build({
    configFile: here("../../vitest.config.ts"),
    root: here("../.."),
    logLevel: "silent",
    plugins: [{ name: "no-screens", enforce: "pre", load: standInFor }],
    ssr: { noExternal: true },
    build: {
      ssr: here("lossApp.ts"),
      write: false,
      target: "esnext",
      minify: false,
      rolldownOptions: { shimMissingExports: true, output: { format: "cjs", codeSplitting: false } },
    },
  });
  const [chunk] = "output" in built ? built.output : [];
  if (!chunk) throw new Error("the app was not built");
  const run = new Function("exports", "require", "surroundings", chunk.code);
  return (surroundings) => {
    const parts = {} as typeof App;
    run(parts, require, surroundings);
    return parts;
  };
}
