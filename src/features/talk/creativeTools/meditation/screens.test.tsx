// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { updatePillowStatus } from "@/features/sound/bridge/sensorBridge";
import { MeditationLampPlayer } from "./MeditationLampPlayer";
import { MeditationScanPlayer } from "./MeditationScanPlayer";
import { MeditationToolCard } from "./MeditationToolCard";
import type { MeditationConfig } from "./types";

/**
 * vi.mock factories are lifted above the imports, so what they write to has to be made by
 * vi.hoisted.
 */
const said = vi.hoisted(() => ({ keys: [] as string[], stops: 0 }));
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));
// Keeps the cache key of each spoken text in order and counts the stops, so a test can tell who
// spoke and whether anybody was cut off.
vi.mock("@/features/sound/voice/speak/speechOrchestrator", () => ({
  speakText: async (_text: string, { cacheKey }: { cacheKey: string }) => void said.keys.push(cacheKey),
  stopSpeaking: () => {
    said.stops += 1;
  },
}));

const LAMP: MeditationConfig = { play: "lamp", durationMinutes: 5, voice: true, haptic: true };
const SCAN: MeditationConfig = { ...LAMP, play: "scan" };
/**
 * The async variant also lets promises settle between timers, and act applies the state changes
 * that follow.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  vi.useFakeTimers();
  // Refills the same object, because the mocks hold on to it; a new one would leave them writing
  // to the old.
  Object.assign(said, { keys: [], stops: 0 });
});
afterEach(() => void vi.useRealTimers());

it("begins with the practice that was asked for", () => {
  const onStart = vi.fn();
  render(<MeditationToolCard title="冥想引导" fallbackDesc="" asked="scan" onStart={onStart} />);
  fireEvent.click(screen.getByRole("button", { name: "开始扫描" }));
  // The card always names the pillow, so the expected choice has `pillow: false` where the
  // player's config has no such field.
  expect(onStart).toHaveBeenLastCalledWith({ ...SCAN, pillow: false });
});

it("hands over what was chosen on the card", () => {
  const onStart = vi.fn();
  render(<MeditationToolCard title="冥想引导" fallbackDesc="呼吸灯或身体扫描。" onStart={onStart} />);
  fireEvent.click(screen.getByRole("button", { name: "开始呼吸" }));
  expect(onStart).toHaveBeenLastCalledWith({ ...LAMP, pillow: false });
  // One click each: the other practice, another length, and the voice, which was on and is
  // switched off. Haptics aren't touched and stay on.
  for (const name of [/身体扫描/, "8 分钟", "引导声"]) fireEvent.click(screen.getByRole("button", { name }));
  expect(screen.getByText(/^光沿身体慢慢走/)).toBeTruthy();
  expect(screen.queryByText("枕头")).toBeNull();
  fireEvent.click(screen.getByRole("button", { name: "开始扫描" }));
  expect(onStart).toHaveBeenLastCalledWith({ ...SCAN, durationMinutes: 8, voice: false, pillow: false });
});

it("shows the breath, and reports to the newest handler when the user leaves", async () => {
  const [older, newest] = [vi.fn(), vi.fn()];
  const { rerender } = render(<MeditationLampPlayer visible config={LAMP} onClose={older} />);
  await pass(1100);
  // After 1.1 s the countdown stands at 2, which fits an intro of three seconds.
  expect(screen.getByText("准备").nextSibling?.textContent).toBe("2");
  await pass(7000);
  // At 8.1 s about 5.1 s of breathing are over, so 4:54.9 is left of five minutes and shows
  // rounded up as 4:55.
  expect(screen.getByText("停").nextSibling?.textContent).toBe("4:55");
  // LAMP is the same object as before, so only the handler differs between the two renders.
  rerender(<MeditationLampPlayer visible config={LAMP} onClose={newest} />);
  fireEvent.click(screen.getByRole("button", { name: "结束冥想" }));
  expect(older).not.toHaveBeenCalled();
  expect(newest).toHaveBeenCalledExactlyOnceWith({ elapsedMs: expect.any(Number), completed: false, play: "lamp" });
});

it("counts what was done when a tapped notice hides it, and nothing when it is gone", async () => {
  const onClose = vi.fn();
  const { rerender, unmount } = render(<MeditationLampPlayer visible config={LAMP} onClose={onClose} />);
  await pass(120_000);
  rerender(<MeditationLampPlayer visible={false} config={LAMP} onClose={onClose} />);
  expect(onClose).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ completed: false }));
  // A loose bound under the 120 s that passed: it proves that the time was kept without fixing how
  // the intro counts.
  expect(onClose.mock.lastCall?.[0].elapsedMs).toBeGreaterThan(90_000);
  // Shown again and then unmounted, the player must not report a second time; the count below
  // still stands at one from the hiding.
  rerender(<MeditationLampPlayer visible config={LAMP} onClose={onClose} />);
  unmount();
  expect(onClose).toHaveBeenCalledOnce();
});

it("tells how fast one breathes while the pillow feels it", async () => {
  const pillowTarget = { sn: "IP-1", productKey: "qel_ip", deviceName: "智能枕" } as const;
  render(<MeditationLampPlayer visible config={{ ...LAMP, pillow: true, pillowTarget }} onClose={vi.fn()} />);
  await pass(8100);
  // The rate is the second line of its text; undefined means that no rate is shown.
  const felt = () => screen.queryByText(/大约/)?.textContent?.split("\n")[1];
  const tell = (status: Parameters<typeof updatePillowStatus>[0]) => act(() => updatePillowStatus(status));
  // Told in this order to one player: a reading from another pillow is ignored, 13.6 from its own
  // is rounded to 14, and a lost connection takes the rate away again.
  const seen = [{ sn: "IP-2", breathRate: 20 }, { sn: "IP-1", breathRate: 13.6 }, { connected: false }].map(
    (status) => {
      tell(status);
      return felt();
    },
  );
  expect(seen).toEqual([undefined, "大约 14 次/分", undefined]);
});

it("leaves the other player's voice alone while it is hidden", async () => {
  const players = (hidden: MeditationConfig | null) => (
    <>
      <MeditationLampPlayer visible={false} config={hidden} onClose={vi.fn()} />
      <MeditationScanPlayer visible config={SCAN} onClose={vi.fn()} />
    </>
  );
  const { rerender } = render(players(null));
  await pass(100);
  // The hidden lamp player gets one config after another and then none, while the scan beside it
  // is still in its intro.
  rerender(players(SCAN));
  rerender(players(LAMP));
  rerender(players(null));
  await pass(3500);
  // Only the scan has spoken, its intro and then its first station, and no stop came from the
  // hidden player.
  expect(said).toEqual({ keys: ["meditation_scan_intro", "meditation_scan_toes-l"], stops: 0 });
  expect(screen.getByText("脚趾轻轻松开，不用绷着。")).toBeTruthy();
});
