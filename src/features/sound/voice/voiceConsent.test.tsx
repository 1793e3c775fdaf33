// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { beforeEach, expect, it, vi } from "vitest";
import {
  applyPrivacyConsentFromSync,
  loadPrivacyConsent,
  updatePrivacyConsent,
} from "@/features/user/consent/consentStore";
import PrivacyConsentSheet from "@/features/user/consent/PrivacyConsentSheet";
import { VoiceConsentPromptHost } from "./VoiceConsentPromptHost";
import { completeVoiceConsentPrompt, registerVoiceConsentPromptHost, requestVoiceCloudConsent } from "./voiceConsent";

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));
// Only the date stands still; real timers keep running, as the waiting queries need them.
vi.useFakeTimers({ toFake: ["Date"] });
beforeEach(() => void vi.setSystemTime(new Date(2026, 5, 10, 20, 59)));

const press = async (name: string) => fireEvent.click(await screen.findByRole("button", { name }));

it("asks once for all who want the same, and after a delay only at the next start, never at bedtime", async () => {
  // It is 20:59, not yet bedtime, so the no comes from the missing host alone.
  expect(await requestVoiceCloudConsent("tts")).toBe(false);
  render(<VoiceConsentPromptHost />);
  const later = requestVoiceCloudConsent("tts");
  await press("暂不");
  expect(await later).toBe(false);
  // Same host, same start: the earlier delay answers without showing the prompt.
  expect(await requestVoiceCloudConsent("tts")).toBe(false);
  cleanup();
  // Registering a host again lifts the postponement, so this stands for the app's next start.
  render(<VoiceConsentPromptHost />);
  // Hour 30 rolls over to 06:59 of the next day, so the two times are the first and the last
  // minute of bedtime.
  for (const [hour, minute] of [
    [21, 0],
    [30, 59],
  ] as const) {
    vi.setSystemTime(new Date(2026, 5, 10, hour, minute));
    expect(await requestVoiceCloudConsent("tts")).toBe(false);
  }
  vi.setSystemTime(new Date(2026, 5, 11, 7));

  // The first call opens the prompt and the second joins it, so one press answers both.
  const both = [requestVoiceCloudConsent("tts"), requestVoiceCloudConsent("tts")];
  await screen.findByRole("switch", { name: "云端神经朗读" });
  // Another kind is neither queued nor shown while a prompt is open; it gets its no at once.
  expect(await requestVoiceCloudConsent("stt")).toBe(false);
  fireEvent.click(screen.getByRole("switch", { name: "云端神经朗读" }));
  await press("同意并继续");
  expect(await Promise.all(both)).toEqual([true, true]);
  await waitFor(() => {
    // This browser draws no fading, and so never ends it.
    for (const window of document.querySelectorAll("body > div > div")) {
      fireEvent(window, new Event("webkitAnimationEnd", { bubbles: true }));
    }
    expect(screen.queryByRole("switch")).toBeNull();
  });
  expect((await loadPrivacyConsent()).cloudNeuralTts).toBe(true);
  expect(await requestVoiceCloudConsent("tts")).toBe(true);

  await updatePrivacyConsent({ cloudNeuralTts: false });
  // A withdrawal is a decision too, so the user isn't asked again although a host is there and it
  // is daytime.
  expect(await requestVoiceCloudConsent("tts")).toBe(false);
});

it("answers no when the place that asks goes away", async () => {
  const { unmount } = render(<VoiceConsentPromptHost />);
  const waiting = requestVoiceCloudConsent("stt");
  await screen.findByRole("switch");
  // Taking the host away must settle the open question, or the caller would wait forever.
  unmount();
  expect(await waiting).toBe(false);
});

it("keeps the decision for a host that does not", async () => {
  // This host shows nothing and agrees at once. The decision is saved before the question is
  // settled, so it can be read as soon as the answer is there.
  registerVoiceConsentPromptHost((kind) => void completeVoiceConsentPrompt(kind, true));
  expect(await requestVoiceCloudConsent("stt")).toBe(true);
  expect((await loadPrivacyConsent()).cloudVoiceSttDecisionAt).toBeTruthy();
});

it("takes nothing back that was withdrawn on another phone while the switches stood open", async () => {
  await updatePrivacyConsent({ cloudHealthSync: true, cloudNeuralTts: false });
  const saved = vi.fn();
  render(<PrivacyConsentSheet visible flow="settings" onClose={() => undefined} onComplete={saved} />);
  fireEvent.click(await screen.findByRole("switch", { name: "云端神经朗读" }));
  const later = new Date(2026, 5, 12).toISOString();
  // Dated two days after the test's clock, so that it is newer than the consent given above.
  const withdrawn = { cloudHealthSync: false, updatedAt: later, changedAt: { cloudHealthSync: later } };
  await act(async () => void (await applyPrivacyConsentFromSync(withdrawn)));
  await press("保存");
  await waitFor(() => expect(saved).toHaveBeenCalled());
  // Saving may write only the switch that was touched. The sheet opened with cloudHealthSync on,
  // and writing that back would undo the withdrawal.
  expect(await loadPrivacyConsent()).toMatchObject({ cloudHealthSync: false, cloudNeuralTts: true });
});
