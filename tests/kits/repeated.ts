import type { Reporter, TestModule } from "vitest/node";

/** Names what failed once and was repeated: a run that is green all the same would hide it. */
export default class Repeated implements Reporter {
  onTestRunEnd(files: readonly TestModule[]): void {
    const repeated = files.flatMap((file) =>
      [...file.children.allTests()]
        .filter((test) => test.diagnostic()?.flaky)
        .map((test) => `  ${file.relativeModuleId}: ${test.fullName}`),
    );
    if (repeated.length) console.log(`\nFailed at first, and passed when repeated:\n${repeated.join("\n")}\n`);
  }
}
