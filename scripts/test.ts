import { spawn } from "node:child_process";

/** Runs one of the project's scripts; what runs beside another speaks when it is done. */
const run = (script: string, isAside = false) =>
  new Promise<void>((resolve, reject) => {
    const said: Buffer[] = [];
    const child = spawn("npm", ["run", script], {
      stdio: ["ignore", ...(isAside ? ["pipe", "pipe"] : ["inherit", "inherit"])] as "pipe"[],
    });
    child.stdout?.on("data", (part) => said.push(part));
    child.stderr?.on("data", (part) => said.push(part));
    child.on("close", (code) => {
      process.stdout.write(Buffer.concat(said));
      if (code === 0) resolve();
      else reject(new Error(`npm run ${script} failed`));
    });
  });

/** Tests leave the processors idle while they wait, and a build has work for them. */
const sideBySide = async (tests: string, build: string) => {
  const ends = await Promise.allSettled([run(tests), run(build, true)]);
  const failures = ends.flatMap((end) => (end.status === "rejected" ? [end.reason.message] : []));
  if (!failures.length) return;
  console.error(failures.join("\n"));
  process.exit(1);
};

await sideBySide("check", "build:web");
await sideBySide("journeys", "build:android");
