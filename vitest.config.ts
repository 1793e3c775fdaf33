import { globSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { defineConfig } from "vitest/config";
import { compileDrawn, isDrawn } from "./tests/kits/drawn.ts";

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

// The phone's clock in tests stands in the users' own time zone.
process.env.TZ = "Asia/Shanghai";

const TESTS = ["*.test.ts", "src/**/*.test.{ts,tsx}", "simulator/**/*.test.ts", "server/**/*.test.ts"];
/** A thread starts in half the time, but a time zone belongs to a whole process: tests that travel get one each. */
const travelling = globSync(TESTS, { cwd: here("./") }).filter((path) =>
  /\bTZ\b/.test(readFileSync(here(path), "utf8")),
);

export default defineConfig({
  // What freezes while it is drawn in the build freezes in tests too. An unchanged file is compiled once and kept.
  plugins: [
    {
      name: "react-compiler",
      enforce: "pre",
      async transform(code, path) {
        if (!path.startsWith(here("./src/")) || !isDrawn(path, code)) return;
        const compiled = await compileDrawn(path, code, undefined, { sourceMaps: true });
        return compiled?.code ? { code: compiled.code, map: compiled.map } : undefined;
      },
    },
  ],
  define: { __DEV__: "true", "process.env.EXPO_OS": '"web"' },
  assetsInclude: ["**/*.ttf", "**/*.wav"],
  resolve: {
    alias: [
      { find: /^react-native$/, replacement: "react-native-web" },
      { find: /^(react-native-svg|react-native-safe-area-context)$/, replacement: "$1/lib/module/index.js" },
      { find: "@react-native/assets-registry/registry", replacement: "react-native-web/dist/modules/AssetRegistry" },
      { find: /^@\//, replacement: here("./src/") },
      { find: /^@assets\//, replacement: here("./assets/") },
      { find: /^@simulator\//, replacement: here("./simulator/") },
      { find: /^@server\//, replacement: here("./server/") },
      { find: /^@tests\//, replacement: here("./tests/") },
    ],
    extensions: [".web.tsx", ".web.ts", ".web.js", ".tsx", ".ts", ".mjs", ".js", ".json"],
    mainFields: ["module", "main"],
  },
  test: {
    setupFiles: ["tests/kits/deviceKinds.ts", "tests/kits/patience.ts", "tests/kits/putAway.ts"],
    // What the setup puts away goes before a test's own hooks.
    sequence: { hooks: "list" },
    server: { deps: { inline: true } },
    // Generous: a busy machine must not turn a slow test red.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 20_000 } },
    projects: [
      { extends: true, test: { name: "at home", pool: "threads", include: TESTS, exclude: travelling } },
      { extends: true, test: { name: "travelling", pool: "forks", include: travelling } },
    ],
  },
});
