/*
 * Checks how consent records change by a decision, merge between phones and pass on to another
 * account, and what the sheets send. To play two phones, a record made by decide leaves through
 * toSharedConsent and enters the other one through mergePulledConsent. The outcomes rest on which
 * time is later, not on how far apart the times are. The shared starting record can be reused
 * because these functions return new records instead of changing it.
 */
import { describe, expect, it } from "vitest";
import { canConfirm, flip, patchOf } from "./consentFlows";
import {
  allowsSyncOf,
  decide,
  defaultConsent,
  differsFromPulled,
  mergePulledConsent,
  readStoredConsent,
  toSharedConsent,
  withoutCloudConsent,
} from "./consentRules";

const NOW = "2026-05-02T10:00:00.000Z";
const LATER = "2026-05-03T10:00:00.000Z";
/**
 * Leaves out deviceHealthData, so the record below has never answered the question about device
 * data.
 */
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
    // The patch names none of these three; each goes off with its base.
    expect(off).toMatchObject({ microphoneSnore: false, audioClipMetadataSync: false, cloudRealtimeStt: false });
    expect(off.cloudRealtimeSttDecisionAt).toBeUndefined();
    expect(off.cloudVoiceSttDecisionAt).toBe(LATER);
    expect(off.onboardingAt).toBe(NOW);
  });

  it("merges by two clocks, and never takes the realtime switch from elsewhere", () => {
    // Without changedAt, two times stand for all clocks: cloudHealthSyncUpdatedAt for health sync
    // and clip metadata, updatedAt for the rest.
    const pulled = {
      ...all,
      cloudHealthSync: false,
      cloudVoiceStt: false,
      cloudHealthSyncUpdatedAt: LATER,
      updatedAt: "2026-05-01T00:00:00.000Z",
    };
    const merged = mergePulledConsent(given, pulled);
    // LATER beats NOW, so health sync goes off and takes the clips along, although the pulled
    // record has them on. The pulled "no" to voice is older than NOW and loses.
    expect(merged).toMatchObject({ cloudHealthSync: false, audioClipMetadataSync: false, cloudVoiceStt: true });
    const newer = mergePulledConsent(given, {
      updatedAt: LATER,
      cloudHealthSyncUpdatedAt: "2026-05-01T00:00:00.000Z",
      cloudHealthSync: false,
    });
    expect(newer).toMatchObject({ cloudHealthSync: true, updatedAt: LATER, cloudRealtimeStt: true });
    // Equal times and no "no" among the pulled switches leave nothing to take, so the very same
    // object comes back.
    expect(mergePulledConsent(given, { ...all, updatedAt: NOW })).toBe(given);
  });

  it("brings a withdrawal to the other phone, though the consent was given under a clock that ran ahead", () => {
    const ahead = decide(defaultConsent(), { cloudVoiceStt: true, cloudHealthSync: true }, "2027-01-01T00:00:00.000Z");
    const other = mergePulledConsent(defaultConsent(), toSharedConsent(ahead));
    // The other phone has taken over the early clock's time, so decide stamps this withdrawal
    // after it rather than at NOW. Stamped at NOW, it would look older than the consent and be
    // lost.
    const withdrawn = decide(other, { cloudVoiceStt: false, cloudHealthSync: false }, NOW);
    expect(mergePulledConsent(ahead, toSharedConsent(withdrawn))).toMatchObject({
      cloudVoiceStt: false,
      cloudHealthSync: false,
    });
  });

  it("keeps a withdrawal although the other phone decided on something else later", () => {
    const withdrawn = decide(given, { cloudVoiceStt: false }, LATER);
    const elsewhere = decide(given, { deviceHealthData: true }, "2026-05-04T10:00:00.000Z");
    const merged = { cloudVoiceStt: false, deviceHealthData: true };
    // The other phone's voice consent still carries NOW, older than the withdrawal at LATER, while
    // its device answer has a later clock of its own. Both directions of the merge must agree.
    expect(mergePulledConsent(withdrawn, toSharedConsent(elsewhere))).toMatchObject(merged);
    expect(mergePulledConsent(elsewhere, toSharedConsent(withdrawn))).toMatchObject(merged);
  });

  it("counts the withdrawal of two words said at one moment", () => {
    const off = decide(given, { cloudVoiceStt: false }, LATER);
    const onAgain = decide(decide(given, { cloudVoiceStt: false }, NOW), { cloudVoiceStt: true }, LATER);
    // Both words carry LATER. Here the tie rule replaces the local "yes"; in the next line the
    // pulled "yes" is not later, so the local "no" stays.
    expect(mergePulledConsent(onAgain, toSharedConsent(off)).cloudVoiceStt).toBe(false);
    expect(mergePulledConsent(off, toSharedConsent(onAgain)).cloudVoiceStt).toBe(false);
  });

  it("asks about device data once: a phone that was never asked decides nothing, a switch turned off does", () => {
    const yes = decide(given, { deviceHealthData: true }, NOW);
    // The settings patch names every switch, all off. For device data only a change counts as an
    // answer, so no decision time is written.
    const savedAll = decide(defaultConsent(), patchOf("settings", defaultConsent()), LATER);
    expect(savedAll.deviceHealthDecisionAt).toBeUndefined();
    expect(mergePulledConsent(yes, toSharedConsent(savedAll)).deviceHealthData).toBe(true);
    const no = decide(yes, { deviceHealthData: false }, LATER);
    // This "no" follows a "yes", so it is a change, gets the time LATER and wins.
    const merged = mergePulledConsent(yes, toSharedConsent(no));
    expect(merged).toMatchObject({ deviceHealthData: false, deviceHealthDecisionAt: LATER });
  });

  it("does not carry health data into another account, but takes that account's own decision", () => {
    const next = withoutCloudConsent(given, LATER);
    expect(next).toMatchObject({ cloudHealthSync: false, cloudRealtimeStt: false, cloudVoiceStt: true });
    expect(next.onboardingAt).toBe(LATER);
    // NOW lies before LATER but after the epoch, to which withoutCloudConsent has set every
    // switch's clock, so the account's own "yes" wins.
    expect(mergePulledConsent(next, { cloudHealthSync: true, cloudHealthSyncUpdatedAt: NOW }).cloudHealthSync).toBe(
      true,
    );
  });

  it.each([true, false])("takes what an account allows (%s) to a phone whose former user decided otherwise", (isOn) => {
    const say = (value: boolean, at: string) =>
      decide(
        defaultConsent(),
        { sleepMonitoring: value, microphoneSnore: value, deviceHealthData: value, cloudVoiceStt: value },
        at,
      );
    const account = say(isOn, NOW);
    // The former user decided later than the account did and would win if his clocks were not
    // reset. With false, the account's device switch has no time at all: it counts as moment zero,
    // the same as the reset clock, and the tie goes to "no".
    const lent = mergePulledConsent(withoutCloudConsent(say(!isOn, LATER), LATER), toSharedConsent(account));
    expect(lent).toMatchObject({
      sleepMonitoring: isOn,
      microphoneSnore: isOn,
      deviceHealthData: isOn,
      cloudVoiceStt: isOn,
      cloudVoiceSttDecisionAt: NOW,
    });
    expect(differsFromPulled(lent, toSharedConsent(account))).toBe(false);
  });

  it("counts only a true true, and lets nothing of health out without it", () => {
    // The text "true" is no flag, so the default stays.
    expect(readStoredConsent({ cloudHealthSync: "true" })?.cloudHealthSync).toBe(false);
    const domains = ["profile", "user_memory", "sleep_audio_clips"] as const;
    // The profile needs no consent, memory needs cloudHealthSync, and clips also need
    // audioClipMetadataSync.
    expect(domains.map((domain) => allowsSyncOf(defaultConsent(), domain))).toEqual([true, false, false]);
    const noClips = { ...given, audioClipMetadataSync: false };
    expect(domains.map((domain) => allowsSyncOf(noClips, domain))).toEqual([true, true, false]);
  });
});

it("sends only what a sheet shows, and confirms only with its required switch", () => {
  const none = defaultConsent();
  // The required switch is on, but cloudVoiceStt, on which it rests, is off.
  expect(canConfirm("voice_stt_realtime", { ...none, cloudRealtimeStt: true })).toBe(false);
  expect(canConfirm("settings", none)).toBe(true);
  // The patch holds the two switches of this sheet and no other, so the rest keep their times.
  expect(patchOf("cloud_login", { ...none, cloudHealthSync: true })).toEqual({
    cloudHealthSync: true,
    audioClipMetadataSync: false,
  });
  expect(flip({ ...none, ...all }, "cloudHealthSync", false).audioClipMetadataSync).toBe(false);
});
