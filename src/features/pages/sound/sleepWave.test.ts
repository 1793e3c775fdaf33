import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { AWAITING_UPLOAD, type SleepInterventionTrack, waveCardsOf } from "./waveTracks";

const alerts = vi.hoisted(() => [] as string[]);
vi.mock("@/platform/alert", () => ({ alert: (title: string) => void alerts.push(title) }));

async function openWave() {
  vi.resetModules();
  const [wave, sound, session, { phone }] = await Promise.all([
    import("./wavePlayer"),
    import("@/features/sound/sound"),
    import("@/features/sound/voice/audioSession"),
    import("@simulator/phone"),
  ]);
  return { ...wave, ...sound, ...session, audio: phone.audio };
}
let app: Awaited<ReturnType<typeof openWave>>;
const sounding = () => app.audio.sounding().map(({ src }) => src);
const card = (key: string) => ({ ...AWAITING_UPLOAD, key, audioUrl: `https://x/${key}` });

beforeEach(async () => {
  alerts.length = 0;
  app = await openWave();
});
afterEach(() => {
  app.stopWave();
  app.stopPlayback();
});

it("leaves only the last of two quick touches playing, and stops with the next one", async () => {
  await app.playScene("ocean");
  await Promise.all([app.toggleWave(card("a")), app.toggleWave(card("b"))]);
  expect([sounding(), app.getPlayingWave()]).toEqual([["https://x/b"], { key: "b", isHeard: true }]);
  await app.toggleWave(card("b"));
  expect([sounding(), app.getPlayingWave()]).toEqual([[], null]);
});

it("is shown as silent while the lock screen has paused it", async () => {
  await app.toggleWave(card("a"));
  const [player] = app.audio.players();
  player?.pause();
  expect(app.getPlayingWave()).toBeNull();
  await player?.play();
  expect(app.getPlayingWave()).toEqual({ key: "a", isHeard: true });
  player?.pause();
  await app.toggleWave(card("a"));
  expect([sounding(), app.audio.players().length]).toEqual([["https://x/a"], 1]);
});

it("gives way to the user's sleep sounds, and leaves them the phone's focus", async () => {
  let isHeld = false;
  app.audio.focus = {
    acquire: async () => (isHeld = true),
    async releaseFocus() {
      isHeld = false;
    },
    addListener: () => ({ remove() {} }),
  };
  await app.playScene("noise_pink");
  // The wave takes the scene's place, until the bed brings the sounds back.
  await app.toggleWave(card("a"));
  await app.resumeMix();
  expect([sounding(), isHeld]).toEqual([[expect.stringContaining("noise-pink")], true]);
});

it("says why nothing plays", async () => {
  await app.toggleWave(AWAITING_UPLOAD);
  app.audio.lengthOf = () => undefined;
  await app.toggleWave(card("broken"));
  await app.acquireAudioSession("voice_input");
  await app.toggleWave(card("a"));
  expect(alerts).toEqual(["音频还在准备", "暂时播不了", "暂时播不了"]);
  expect([app.audio.players(), app.getPlayingWave()]).toEqual([[], null]);
});

it("makes cards of what can be heard", () => {
  const track = (more: Partial<SleepInterventionTrack>) => ({
    id: "x",
    title: "",
    summary: "",
    audioUrl: "https://x/a",
    ...more,
  });
  expect(waveCardsOf([track({ audioUrl: "a.mp3" }), track({ audioUrl: "ftp://a" })])).toEqual([AWAITING_UPLOAD]);
  const cards = waveCardsOf([
    track({ audioUrl: "a.mp3" }),
    track({ code: "LF-01" }),
    track({ title: "潮汐", summary: "低缓", audioUrl: " HTTPS://x/a ", coverUrl: "https://x/c" }),
  ]);
  expect(cards.map(({ title, summary }) => [title, summary])).toEqual([
    ["脑波干预", "LF-01 · 配合Velmo脑机枕收听"],
    ["潮汐", "低缓"],
  ]);
  expect(cards[0]?.image).not.toBe(AWAITING_UPLOAD.image);
  expect(cards[1]).toMatchObject({ audioUrl: "HTTPS://x/a", image: { uri: "https://x/c" } });
});
