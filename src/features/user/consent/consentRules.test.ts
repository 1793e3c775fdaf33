import { describe, expect, it } from "vitest";
import { canConfirm, flip, patchOf } from "./consentFlows";
import {
  allowsSyncOf,
  decide,
  defaultConsent,
  mergePulledConsent,
  readStoredConsent,
  withoutCloudConsent,
} from "./consentRules";

const NOW = "2026-05-02T10:00:00.000Z";
const LATER = "2026-05-03T10:00:00.000Z";
const all = {
  sleepMonitoring: true,
  microphoneSnore: true,
  cloudHealthSync: true,
  audioClipMetadataSync: true,
  cloudVoiceStt: true,
  cloudRealtimeStt: true,
};
const given = decide(defaultConsent(), all, NOW);

describe("consent", () => {
  it("takes the switches that rest on another one along", () => {
    const off = decide(given, { sleepMonitoring: false, cloudHealthSync: false, cloudVoiceStt: false }, LATER);
    expect(off).toMatchObject({ microphoneSnore: false, audioClipMetadataSync: false, cloudRealtimeStt: false });
    expect(off.cloudRealtimeSttDecisionAt).toBeUndefined();
    expect(off.cloudVoiceSttDecisionAt).toBe(LATER);
    expect(off.onboardingAt).toBe(NOW);
  });

  it("merges by two clocks, and never takes the realtime switch from elsewhere", () => {
    const pulled = {
      ...all,
      cloudHealthSync: false,
      cloudVoiceStt: false,
      cloudHealthSyncUpdatedAt: LATER,
      updatedAt: "2026-05-01T00:00:00.000Z",
    };
    const merged = mergePulledConsent(given, pulled);
    expect(merged).toMatchObject({ cloudHealthSync: false, audioClipMetadataSync: false, cloudVoiceStt: true });
    const newer = mergePulledConsent(given, {
      updatedAt: LATER,
      cloudHealthSyncUpdatedAt: NOW,
      cloudHealthSync: false,
    });
    expect(newer).toMatchObject({ cloudHealthSync: true, updatedAt: LATER, cloudRealtimeStt: true });
    expect(mergePulledConsent(given, { ...all, updatedAt: NOW })).toBe(given);
  });

  it("does not carry health data into another account, but takes that account's own decision", () => {
    const next = withoutCloudConsent(given);
    expect(next).toMatchObject({ cloudHealthSync: false, cloudRealtimeStt: false, cloudVoiceStt: true });
    expect(mergePulledConsent(next, { cloudHealthSync: true, cloudHealthSyncUpdatedAt: NOW }).cloudHealthSync).toBe(
      true,
    );
  });

  it("counts only a true true, and lets nothing of health out without it", () => {
    expect(readStoredConsent({ cloudHealthSync: "true" })?.cloudHealthSync).toBe(false);
    const domains = ["profile", "user_memory", "sleep_audio_clips"] as const;
    expect(domains.map((domain) => allowsSyncOf(defaultConsent(), domain))).toEqual([true, false, false]);
    const noClips = { ...given, audioClipMetadataSync: false };
    expect(domains.map((domain) => allowsSyncOf(noClips, domain))).toEqual([true, true, false]);
  });
});

it("sends only what a sheet shows, and confirms only with its required switch", () => {
  const none = defaultConsent();
  expect(canConfirm("voice_stt_realtime", { ...none, cloudRealtimeStt: true })).toBe(false);
  expect(canConfirm("settings", none)).toBe(true);
  expect(patchOf("cloud_login", { ...none, cloudHealthSync: true })).toEqual({
    cloudHealthSync: true,
    audioClipMetadataSync: false,
  });
  expect(flip({ ...none, ...all }, "cloudHealthSync", false).audioClipMetadataSync).toBe(false);
});
