/*
 * Checks which stored records count as consent to the current version, and that accepting replaces
 * whatever was stored. Each test gets freshly loaded modules, so the answer comes from storage and
 * not from memory.
 */
import { beforeEach, expect, it, vi } from "vitest";

/**
 * Written out instead of imported, so a changed storage key fails the test.
 */
const KEY = "@velmo_legal_consent_v1";
/**
 * Imported on call: a static import would keep the instance from before the reset.
 */
const open = async () => ({
  ...(await import("./legalConsent")),
  ...(await import("./legalConstants")),
  ...(await import("@/platform/kv")),
});
let app: Awaited<ReturnType<typeof open>>;

beforeEach(async () => {
  vi.resetModules();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  app = await open();
  await app.kv.removeItem(KEY);
});

// The accepted row names V1.5 literally and has to move along with `LEGAL_DOC_VERSION`.
it.each([
  ["nothing", null, false],
  ["this version, with fields of a later build", '{"version":"V1.5","acceptedAt":"2026-10-01","by":"x"}', true],
  ["an older version", '{"version":"V1.4","acceptedAt":"2026-10-01"}', false],
  ["the version in lower case", '{"version":"v1.5","acceptedAt":"2026-10-01"}', false],
  ["a time that is no text", '{"version":"V1.5","acceptedAt":1}', false],
  ["half a record", '{"version":"V1.5"', false],
])("asks again unless this very version was accepted: %s", async (_name, stored, accepted) => {
  if (stored) await app.kv.setItem(KEY, stored);
  expect(await app.hasAcceptedCurrentLegal()).toBe(accepted);
  await app.acceptCurrentLegal();
  expect(JSON.parse((await app.kv.getItem(KEY)) ?? "")).toMatchObject({ version: app.LEGAL_DOC_VERSION });
  expect(await app.hasAcceptedCurrentLegal()).toBe(true);
});

it("tells the gate when the phone could not keep the agreement", async () => {
  vi.spyOn(app.kv, "setItem").mockRejectedValue(new Error("no room"));
  await expect(app.acceptCurrentLegal()).rejects.toThrow();
});
