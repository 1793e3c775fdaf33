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
  const [, first] = await say("孩子磕到头了，吐了两次");
  expect(first?.suggests).toEqual(["能睡觉吗？", "吐了、犯困了", "电话打过了", "叫不应了"]);
  const before = callsToAi();
  // The app was closed meanwhile: "I have called" has another answer in each danger.
  const again = await openTalk(server, disk);
  expect((await again.say("电话打过了"))[1]?.text).toMatch(/几点磕的/);
  const [, last] = await again.say("叫不应了");
  expect(last?.text).toMatch(/按胸口正中/);
  expect(last?.suggests?.slice(0, 2)).toEqual(["怎么按？", "要按多久？"]);
  expect(callsToAi()).toBe(before);
});

it("believes whoever says with one tap that there is none, where she wasn't sure", async () => {
  const { say, wasAlarmedLately } = await openTalk(server);
  const [, asked] = await say("有人敲门，爸妈还没回来");
  expect(asked?.suggests?.[0]).toBe("门外没有人");
  const [, answer] = await say("门外没有人");
  expect(answer?.text).toMatch(/哪件事/);
  expect(wasAlarmedLately()).toBe(false);
});
