/*
 * Checks how the consent record is read, repaired, changed and reset on a simulated phone. Each
 * test starts its apps through `open`, which writes a record, imports the modules anew and hands
 * back their functions together with the phone. The disk lives on globalThis, so a second app in
 * the same test finds what the first one left, while the next test begins with an empty one.
 */
import { beforeEach, expect, it, vi } from "vitest";

const KEY = "@velmo_privacy_consent_v1";
vi.spyOn(console, "warn").mockImplementation(() => {});

/** The consent of an app that starts on a phone with this record. */
async function open(stored?: object) {
  // The store, its ready flag and the list of effects live in modules, so only fresh modules
  // behave like a newly started app. The phone is imported after the reset, so that the store and
  // the test use the same one.
  vi.resetModules();
  const { phone } = await import("@simulator/phone");
  if (stored) await phone.secure.store.setItem(KEY, JSON.stringify(stored));
  return {
    phone,
    ...(await import("./consentStore")),
    ...(await import("./gates")),
    ...(await import("./revocation")),
    // Reads the disk and not the memory of the store, and gives null when there is no record.
    read: async () => JSON.parse((await phone.secure.store.getItem(KEY)) ?? "null"),
  };
}

beforeEach(() => {
  Object.assign(globalThis, { phoneDisk: new Map() });
});

it("allows nothing before the record is read", async () => {
  const app = await open({ sleepMonitoring: true, cloudHealthSync: true });
  // The table of domains lists cloudHealthSync as what user_memory needs, so both answers hang on
  // switches that are on in the record but not yet loaded.
  expect([app.canUseSleepMonitoring(), app.canPushSyncDomain("user_memory")]).toEqual([false, false]);
  await app.loadPrivacyConsent();
  expect([app.canUseSleepMonitoring(), app.canPushSyncDomain("user_memory")]).toEqual([true, true]);
});

it("asks once more about the cloud voice where an early version took a delay for a no", async () => {
  const no = { cloudNeuralTts: false, cloudNeuralTtsDecisionAt: "2026-01-01T00:00:00.000Z" };
  const first = await open(no);
  // Two callers at once, as at a start: the repair must not be marked as done before both can see
  // its result.
  await Promise.all([first.loadPrivacyConsent(), first.loadPrivacyConsent()]);
  expect(first.hasCloudVoiceConsentDecision("tts")).toBe(false);
  // The same "no" is written again, but the mark of the first app's repair is still on the disk,
  // so this time the "no" stands.
  const second = await open(no);
  await second.loadPrivacyConsent();
  expect(second.hasCloudVoiceConsentDecision("tts")).toBe(true);
});

it("ends what a withdrawn switch guarded, though another effect fails and the user turns it on again", async () => {
  const app = await open({ sleepMonitoring: true, microphoneSnore: true });
  const ended = vi.fn();
  // Registered first and throwing at once, not through a promise: the effect after it must still
  // run.
  app.registerConsentEffect(() => {
    throw new Error("broken effect");
  });
  app.registerConsentEffect((previous, next) => {
    if (previous.microphoneSnore && !next.microphoneSnore) ended();
  });
  // Both changes begin before either is done. The first takes microphoneSnore off along with
  // sleepMonitoring, so its effect must run although the second puts both on again. The effects
  // get the pair of each change, not just the final state, hence exactly one call.
  await Promise.all([
    app.updatePrivacyConsent({ sleepMonitoring: false }),
    app.updatePrivacyConsent({ sleepMonitoring: true, microphoneSnore: true }),
  ]);
  expect(ended).toHaveBeenCalledTimes(1);
  expect(await app.read()).toMatchObject({ sleepMonitoring: true, microphoneSnore: true });
});

it("does not let the next account in with switches that could not be turned off", async () => {
  const app = await open({ cloudHealthSync: true });
  await app.loadPrivacyConsent();
  // Both storages refuse to write, so the reset can be kept nowhere.
  for (const { faults } of [app.phone.secure, app.phone.storage]) faults.writes = true;
  await expect(app.resetCloudConsentForAccountSwitch()).rejects.toThrow();
  // After the failure the store reads its record again, so memory shows the switch as the disk
  // still has it.
  expect(app.getPrivacyConsentSync().cloudHealthSync).toBe(true);
  for (const { faults } of [app.phone.secure, app.phone.storage]) faults.writes = false;
  await app.resetCloudConsentForAccountSwitch();
  expect((await app.read()).cloudHealthSync).toBe(false);
});
