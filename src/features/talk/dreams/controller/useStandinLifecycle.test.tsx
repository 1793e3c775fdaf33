// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createStandinDispatch } from "@/features/mind/dreams/proxy/dispatch";
import { standinMissions, standinProfile, standinReports } from "@/features/mind/dreams/proxy/standinStore";
import { currentChatMessages, loadChatMessages } from "@/features/talk/chat/model/chatStore";
import { closeDanger, raiseAlarm } from "@/features/talk/chat/routing/alarmCard";
import "@/features/talk/chat/routing/howThingsStand";
import { closeLayer, newLayer, openLayer } from "@/ui/layers";
import { noteTyping } from "@/ui/touches";
import { useStandinLifecycle } from "./useStandinLifecycle";

const { toasts } = vi.hoisted(() => ({ toasts: [] as string[] }));
vi.mock("@/ui/Toast", async (load) => ({
  ...(await load<typeof import("@/ui/Toast")>()),
  showToast: (text: string) => void toasts.push(text),
}));

beforeEach(async () => {
  toasts.length = 0;
  for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  vi.useFakeTimers({ now: new Date("2026-03-01T23:30:00"), shouldAdvanceTime: true });
  await loadChatMessages();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

it("keeps the envelope back until nothing else is before the user, and brings the letter once", async () => {
  await createStandinDispatch({ wish: "海边", persona: "cat", risk: "calm" });
  vi.setSystemTime(new Date("2026-03-02T07:40:00"));
  const page = newLayer();
  openLayer(page, null);
  const place: Parameters<typeof useStandinLifecycle>[0] = { phase: "off_duty", isSeen: true, isNightChat: false };
  const { result, rerender } = renderHook(useStandinLifecycle, { initialProps: { ...place, isNightChat: true } });
  const envelope = () => result.current.pendingLetterReport?.title;
  await vi.waitFor(() => expect(standinReports.get()).toHaveLength(1));
  await wait(3000);
  // The night's page is dark.
  expect(toasts).toEqual([]);
  expect(envelope()).toBeUndefined();
  rerender(place);
  await wait(3000);
  expect(envelope()).toBeUndefined();
  act(() => {
    raiseAlarm({ kind: "physical", urgency: "possible", reason: "acute_symptom" });
    closeLayer(page);
  });
  await wait(3000);
  expect(envelope()).toBeUndefined();
  act(() => {
    noteTyping();
    closeDanger();
  });
  await wait(22_000);
  expect(envelope()).toBeUndefined();
  // Two hours after the alarm.
  vi.setSystemTime(new Date("2026-03-02T09:41:00"));
  act(noteTyping);
  await wait(10_000);
  expect(envelope()).toBeUndefined();
  await wait(12_000);
  expect(envelope()).toBe("Velmo在海边等你");
  // What is opened above it doesn't take it away, and leaving the tab only puts it off.
  act(() => openLayer(page, null));
  await wait(3000);
  expect(envelope()).toBe("Velmo在海边等你");
  rerender({ ...place, isSeen: false });
  expect(envelope()).toBeUndefined();
  act(() => closeLayer(page));
  rerender(place);
  await wait(3000);
  await act(async () => void (await Promise.all([1, 2].map(() => result.current.completeLetterReveal()))));
  await wait(3000);
  expect(envelope()).toBeUndefined();
  expect(currentChatMessages().filter(({ standinReport }) => standinReport)).toHaveLength(1);
  expect(standinMissions.get()).toMatchObject([{ status: "revealed" }]);
});

it("announces no dream of her own in the night's conversation, whose place is known a moment late", async () => {
  await standinProfile.change((profile) => ({ ...profile, totalDispatches: 1, lastDispatchDate: "2026-02-20" }));
  const place = { phase: "standing_watch", isSeen: true } as const;
  const { rerender } = renderHook(useStandinLifecycle, { initialProps: { ...place, isNightChat: false } });
  rerender({ ...place, isNightChat: true });
  await wait(5000);
  expect([standinMissions.get().filter(({ isAutonomous }) => isAutonomous), toasts]).toEqual([[], []]);
  rerender({ ...place, isNightChat: false });
  await wait(5000);
  expect(toasts).toContain("Velmo自己续了一集梦，今晚替你接着走了");
});
