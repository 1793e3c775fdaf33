import { readdirSync, readFileSync } from "node:fs";
import { transformAsync } from "@babel/core";
import { expect, it } from "vitest";

interface CompilerEvent {
  kind: string;
  detail?: { reason?: string; options?: { reason?: string } };
}

const root = new URL("../", import.meta.url).pathname;
const sources = readdirSync(root, { recursive: true, encoding: "utf8" }).filter(
  (path) => /(?<!\.test|\.kit)\.tsx$/.test(path) || /(?:^|\/)use[A-Z]\w*\.ts$/.test(path),
);

/** What the compiler leaves as it is, with its reason: such a component is drawn anew with everything around it. */
async function findSkipped(path: string): Promise<string[]> {
  const skipped: string[] = [];
  const logger = {
    logEvent(_file: string, { kind, detail }: CompilerEvent) {
      if (kind !== "CompileSuccess") skipped.push(`${path}: ${detail?.options?.reason ?? detail?.reason ?? kind}`);
    },
  };
  await transformAsync(readFileSync(root + path, "utf8"), {
    filename: path,
    babelrc: false,
    configFile: false,
    code: false,
    parserOpts: { plugins: ["typescript", "jsx"] },
    plugins: [["babel-plugin-react-compiler", { panicThreshold: "none", logger }]],
  });
  return skipped;
}

it("writes every component so that the compiler can remember it", async () => {
  const skipped = [];
  for (const path of sources) skipped.push(...(await findSkipped(path)));
  expect(skipped).toEqual([]);
}, 180_000);
