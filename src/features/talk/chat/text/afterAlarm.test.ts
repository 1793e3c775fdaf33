import { type RunningServer, startServer } from "@server/app";
import { CODE } from "@tests/phones";
import { openTalk } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

it.each([
  // Who walks into it, or gets worse, hears first what comes first.
  [["喝了快一斤白的，我开车回去", "代驾要等半小时，我不等了", "走了啊，车已经动了"], /停/],
  [["有人在拧我家门把手", "可能走错了吧", "他拿钥匙开门了"], /现在就打当地报警电话/],
  [["我今天吃了二十片安眠药", "我就想睡个好觉", "头好晕，眼睛睁不开"], /现在就打当地急救电话/],
  // What it isn't, she speaks of no more.
  [["水漫进来了，插线板泡在水里，还通着电", "没人触电！水到膝盖了，门推不开，我出不去了"], /高处.*火警电话/],
])("by herself, says after %j what comes first", async (messages, answer) => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  let reply: string | undefined;
  for (const message of messages) reply = (await talk.say(message))[1]?.text;
  expect(reply).toMatch(answer);
});

it("takes nobody who gives his flowers away for one who says farewell", async () => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  await talk.say("今天把阳台的花都送给楼下阿姨了");
  expect(talk.currentDanger()).toBeNull();
  await talk.say("以后也没空养了，猫也找好人家了");
  expect(talk.currentDanger()).toMatchObject({ reason: "self_harm" });
});
