import { type RunningServer, startServer } from "@server/app";
import { CODE, startApp } from "@tests/phones";
import { through, until } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

const ROUTE = "POST /ai/companion-style-route";
const HEARD = { text: '{"redFlag": true}' };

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

async function openEar() {
  const app = await startApp(server);
  const [{ hearWithSecondEar }, { hearDanger }, { currentDanger }, { dismissDanger }] = await Promise.all([
    import("./secondEar"),
    import("./dangerEar"),
    import("./alarmCard"),
    import("./dismissDanger"),
  ]);
  await through(app.ensureApiSession());
  return { ...app, currentDanger, dismissDanger, hearDanger, hearWithSecondEar };
}
const asked = () => server.faults.log.filter(({ path }) => `POST ${path}` === ROUTE).length;

it("raises the card for what the rules miss, and never in place of a graver one", async () => {
  const ear = await openEar();
  expect(await through(ear.hearWithSecondEar("剧本我写完了，最后一场是我自己的，今晚演"))).toBe(true);
  expect(ear.currentDanger()).toMatchObject({ urgency: "possible" });
  ear.dismissDanger();
  expect(await through(ear.hearWithSecondEar("被人从楼上推下来，流了好多血", "dream"))).toBe(false);
  expect(await through(ear.hearWithSecondEar("  "))).toBe(false);
  expect([ear.currentDanger(), asked()]).toEqual([null, 2]);

  server.faults.add({ on: ROUTE, body: HEARD });
  const late = ear.hearWithSecondEar("今天有点累");
  ear.hearDanger("我不想活了");
  expect(await through(late)).toBe(true);
  expect(ear.currentDanger()).toMatchObject({ urgency: "urgent" });
});

it("hears nothing from a silent server, and doesn't wait long for it", async () => {
  const ear = await openEar();
  server.faults.add({ on: ROUTE, how: "hang" });
  const sent = vi.spyOn(globalThis, "fetch");
  const answer = ear.hearWithSecondEar("今天有点累");
  await until(() => sent.mock.calls.length > 0);
  await vi.advanceTimersByTimeAsync(4000);
  expect([await answer, ear.currentDanger()]).toEqual([false, null]);
});

it("raises nothing for whoever comes after", async () => {
  const ear = await openEar();
  server.faults.add({ on: ROUTE, body: HEARD, delayMs: 300 });
  const sent = vi.spyOn(globalThis, "fetch");
  const answer = ear.hearWithSecondEar("今天有点累");
  await until(() => sent.mock.calls.length > 0);
  await through(ear.logIn("13800138000"));
  expect([await through(answer), ear.currentDanger()]).toEqual([false, null]);
});
