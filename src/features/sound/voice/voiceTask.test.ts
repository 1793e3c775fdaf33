/*
 * Checks on a simulated phone, started with both cloud consents given, when voice work stops being
 * wanted, how long it waits for a session and how its outcome is reported. The phone starts before
 * the task module is imported, and both are renewed for each test. Slow servers are played by a
 * path that hangs while `app.pass` moves the time on.
 */
import { hang, type SpeakingPhone, startSpeaking, tokenOf } from "@tests/speech";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

let app: SpeakingPhone;
let tasks: typeof import("./voiceTask");

beforeEach(async () => {
  app = await startSpeaking({ consent: { cloudNeuralTts: true, cloudVoiceStt: true } });
  await app.loadPrivacyConsent();
  tasks = await import("./voiceTask");
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe("voice work", () => {
  it.each([
    ["tts", { cloudNeuralTts: false }, false],
    ["tts", { cloudVoiceStt: false }, true],
    ["stt", { cloudNeuralTts: false }, true],
    ["stt", { cloudVoiceStt: false }, false],
  ] as const)("of the kind %s, with the consents %j, is still wanted: %s", async (kind, consents, isWanted) => {
    // Only the second task gets bound to the cloud, so a withdrawn consent may end that one alone.
    // For "tts" without `cloudNeuralTts` the local task stays current and the cloud task is
    // aborted; without `cloudVoiceStt` both go on.
    const local = tasks.createVoiceTask(kind);
    const cloud = tasks.createVoiceTask(kind);
    expect(await cloud.bindCloud()).toMatchObject({ subjectId: "me", subjectType: "guest" });
    await app.updatePrivacyConsent(consents);
    expect([local.isCurrent(), cloud.isCurrent(), cloud.signal.aborted]).toEqual([true, isWanted, !isWanted]);
  });

  it("ends with its session, its account and its caller", async () => {
    const caller = new AbortController();
    const called = tasks.createVoiceTask("tts", caller.signal);
    const bound = tasks.createVoiceTask("tts");
    await bound.bindCloud();
    caller.abort();
    expect([called.isCurrent(), bound.isCurrent()]).toEqual([false, true]);
    await (await import("@/features/user/account/session")).storeSession(tokenOf("you"), "guest");
    // A new session under the same account makes the bound session stale, but leaves the memory
    // scope as it was. Only the invalidated scope below aborts the signal.
    expect([bound.isCurrent(), bound.scopeCurrent()]).toEqual([false, true]);
    app.invalidateMemoryScope();
    expect([bound.signal.aborted, bound.scopeCurrent()]).toEqual([true, false]);
    // An abort that came before the task existed sends no further event, so the task must look at
    // the signal when it is created.
    expect(tasks.createVoiceTask("tts", caller.signal).isCurrent()).toBe(false);
  });

  it("lets speech wait two seconds for a missing session, and is then no failure", async () => {
    await (await import("@/features/user/account/session")).clearApiSession();
    app.server["/auth/guest"] = hang;
    const task = tasks.createVoiceTask("tts");
    const session = task.bindCloud();
    await app.pass(2);
    // The limit for speech is 2000 ms. Running out of it gives null without aborting, and a bound
    // task without a session stays current while its consent holds.
    expect([await session, task.isCurrent()]).toEqual([null, true]);
  });

  it("stops waiting when it is stopped, whatever becomes of the rest", async () => {
    const { signal, abort } = tasks.createVoiceTask("tts");
    expect(await tasks.waitForVoiceTask(Promise.resolve(1), signal)).toBe(1);
    await expect(tasks.waitForVoiceTask(Promise.reject(new Error("x")), signal)).rejects.toThrow("x");
    // `finally` aborts before the rejection is passed on, so the wait has already resolved with
    // undefined and the late failure changes nothing.
    const waiting = tasks.waitForVoiceTask(Promise.reject(new Error("late")).finally(abort), signal);
    expect(await waiting).toBeUndefined();
    expect(await tasks.waitForVoiceTask(Promise.reject(new Error("x")), signal)).toBeUndefined();
  });
});

it("reports an outcome with the session in which it happened, and does not wait long", async () => {
  const { reportClientVoiceEvent } = await import("./voiceEvents");
  const session = (await tasks.createVoiceTask("tts").bindCloud())!;
  app.server["/ai/voice/events"] = hang;
  reportClientVoiceEvent({ outcome: "playback_success", reasonCode: undefined }, session);
  await app.pass(0);
  const [event] = app.sent("/ai/voice/events");
  expect([event?.body, event?.signal.aborted]).toEqual([{ outcome: "playback_success" }, false]);
  await app.pass(5);
  expect(event?.signal.aborted).toBe(true);
  reportClientVoiceEvent({ outcome: "a" }, null);
  // A generation that doesn't match makes the session stale, so this event is dropped before a
  // request is opened, like the one without a session.
  reportClientVoiceEvent({ outcome: "b" }, { ...session, generation: -1 });
  await app.pass(0);
  expect(app.sent("/ai/voice/events")).toHaveLength(1);
});
