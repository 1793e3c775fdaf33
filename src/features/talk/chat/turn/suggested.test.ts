import { type RunningServer, startServer } from "@server/app";
import type { Disk } from "@tests/phones";
import { openTalk } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
beforeEach(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});
const callsToAi = () => server.faults.log.filter(({ path }) => path.startsWith("/ai/")).length;

it("answers by herself what she offers him to ask in a danger, and offers what follows", async () => {
  const disk: Disk = new Map();
  const { say } = await openTalk(server, disk);
  const [, first] = await say("我爸胸口疼，出了一身冷汗");
  expect(first?.suggests).toEqual(["要不要躺下？", "能喝水吃药吗？", "电话打过了", "叫不应了"]);
  const before = callsToAi();
  const [, second] = await say("叫不应了");
  expect(second?.text).toMatch(/按胸口正中/);
  expect(second?.suggests?.slice(0, 2)).toEqual(["怎么按？", "要按多久？"]);
  // The app was closed meanwhile.
  const again = await openTalk(server, disk);
  expect((await again.say("怎么按？"))[1]?.text).toMatch(/掌根/);
  expect(callsToAi()).toBe(before);
});

it("believes whoever says with one tap that there is none, where she wasn't sure", async () => {
  const { say, wasAlarmedLately } = await openTalk(server);
  const [, asked] = await say("胸口有点闷");
  expect(asked?.suggests?.[0]).toBe("胸口不难受");
  const [, answer] = await say("胸口不难受");
  expect(answer?.text).toMatch(/听岔/);
  expect(wasAlarmedLately()).toBe(false);
});
