import { type RunningServer, startServer } from "@server/app";
import { openTalk } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;

beforeEach(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

it.each([
  [undefined, "60 分钟"],
  [15, "15 分钟"],
  [0, "一整晚"],
])(
  "says goodnight while it still reads, with a timer of %s chosen: the sound comes after its words",
  async (chosen, said) => {
    const talk = await openTalk(server);
    const [{ phone }, session, sound] = await Promise.all([
      import("@simulator/phone"),
      import("@/features/sound/voice/audioSession"),
      import("@/features/sound/sound"),
    ]);
    if (chosen !== undefined) sound.setTimer(chosen);
    const speech = await session.acquireAudioSession("tts");
    const [, reply] = await talk.say("我要睡了，晚安");
    expect(reply?.text).toContain(said);
    expect(phone.audio.sounding()).toEqual([]);
    if (speech.ok) await speech.lease.release();
    await vi.waitFor(() => expect(phone.audio.sounding()).toHaveLength(3));
    const { timerMinutes, volume, activeRecipeId } = sound.getPlayerState();
    expect([timerMinutes, volume, activeRecipeId]).toEqual([chosen ?? 60, 0.5, "deep_rain_night"]);
    sound.stopPlayback();
  },
);

it("begins no sound beside the warning when danger is heard before Velmo's last word", async () => {
  const talk = await openTalk(server);
  const [session, sound] = await Promise.all([
    import("@/features/sound/voice/audioSession"),
    import("@/features/sound/sound"),
  ]);
  const speech = await session.acquireAudioSession("tts");
  await talk.say("放点雨声");
  await vi.waitFor(() => expect(sound.getPlaybackPausedReason()).toBe("session"));
  await talk.say("我刚吃了一整瓶安眠药");
  if (speech.ok) await speech.lease.release();
  expect([talk.currentDanger()?.urgency, sound.isMixOn()]).toEqual(["urgent", false]);
});
