// @vitest-environment jsdom
import { act, fireEvent, render, screen, waitFor, within } from "@testing-library/react";
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));

async function loadApp() {
  const [{ default: Player }, { phone }, sound, session] = await Promise.all([
    import("./SoundPlayerScreen"),
    import("@simulator/phone"),
    import("@/features/sound/sound"),
    import("@/features/sound/voice/audioSession"),
  ]);
  return { Player, ...sound, ...session, audio: phone.audio };
}
let app: Awaited<ReturnType<typeof loadApp>>;

const press = async (name: string) => fireEvent.click((await screen.findAllByLabelText(name))[0]!);
const slots = () => Object.values(app.getPlayerState().slots).map(({ sceneId, volume }) => [sceneId, volume]);
const isPlaying = (wanted = true) => waitFor(() => expect(app.getPlayerState().isPlaying).toBe(wanted));

beforeAll(async () => {
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  app = await loadApp();
});
beforeEach(() => {
  render(<app.Player visible onClose={() => undefined} />);
});
afterEach(() => void app.stopPlayback());

it("plays with one touch, pauses with the next, and goes on with the same mix after a stop", async () => {
  await press("开始播放");
  await isPlaying();
  expect(app.getPlayerState().activeRecipeId).toBe("deep_rain_night");
  await press("温暖炉边");
  await waitFor(() => expect(app.getPlayerState()).toMatchObject({ activeRecipeId: "warm_hearth", isPlaying: true }));
  await press("暂停播放");
  await isPlaying(false);
  await press("停止播放");
  await app.restoreLastMixState();
  await press("开始播放");
  await isPlaying();
  expect(app.getPlayerState().activeRecipeId).toBe("warm_hearth");
});

it("looks like loading until something sounds, and says why nothing does", async () => {
  let grant = (_isGranted: boolean) => {};
  const acquire = () => new Promise<boolean>((resolve) => (grant = resolve));
  app.audio.focus = { acquire, releaseFocus: async () => undefined, addListener: () => ({ remove: () => undefined }) };
  await press("雷雨");
  const hero = await screen.findByLabelText("暂停播放");
  expect(hero.getAttribute("aria-busy")).toBe("true");
  within(hero).getByText("正在加载声音…");
  grant(false);
  await screen.findAllByText("加载音频失败，请重试");
  app.audio.focus = null;
  const recording = await app.acquireAudioSession("sleep_monitor");
  await press("开始播放");
  await screen.findAllByText("睡眠监测正在占用麦克风，请先结束监测后再播放");
  if (recording.ok) await recording.lease.release();
});

it("waits for Velmo's last word instead of calling it a failure", async () => {
  const speech = await app.acquireAudioSession("tts");
  await press("开始播放");
  await screen.findByText("说完就开始播放");
  expect(screen.queryByText(/请重试|占用/)).toBeNull();
  if (speech.ok) await speech.lease.release();
  await isPlaying();
});

it("mixes by hand: a source joins loud enough to be heard, and leaves with a second touch", async () => {
  await press("停止播放");
  await press("粉噪");
  await isPlaying();
  expect(slots()[1]).toEqual(["noise_pink", 1]);
  app.setSlotMuted("slotC", true);
  app.setSlotVolume("slotC", 0);
  await press("远风");
  await waitFor(() => expect(slots()[2]).toEqual(["wind", 0.4]));
  app.setSlotVolume("slotB", 0.1);
  await press("棕噪");
  await waitFor(() => expect(slots()[1]).toEqual(["noise_brown", 0.35]));
  await press("棕噪");
  await waitFor(() => expect(slots()[1]).toEqual([null, 0.35]));
  expect(app.getPlayerState()).toMatchObject({ isPlaying: true, slots: { slotC: { muted: false } } });
});

it("says of the bed what it knows, and of the sound's work nothing while none plays", async () => {
  const { offerSensorEpoch, TRUST } = await import("@/features/sound/bridge");
  const said = async () => (await screen.findByText("感知状态")).nextSibling?.textContent;
  expect(await said()).toBe("--");
  const epoch = { timestamp: Date.now(), motion: 0.3, sn: "bed" };
  act(() => void offerSensorEpoch({ ...epoch, inBed: true }, TRUST.bed));
  expect(await said()).toBe("在床待命");
  act(() => void offerSensorEpoch({ ...epoch, inBed: false }, TRUST.bed));
  expect(await said()).toBe("离床待命");
});

it("has a picture for every scene", async () => {
  const { getSceneArt, missingSceneArtIds, DEFAULT_HERO_ART } = await import("./soundArt");
  expect(missingSceneArtIds()).toEqual([]);
  expect(getSceneArt("hearth")).not.toBe(DEFAULT_HERO_ART);
  expect(getSceneArt("unknown")).toBe(DEFAULT_HERO_ART);
});
