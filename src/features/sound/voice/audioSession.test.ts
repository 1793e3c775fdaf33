import { beforeEach, describe, expect, it, vi } from "vitest";

type Session = typeof import("./audioSession");
let session: Session;
let phone: typeof import("@simulator/phone")["phone"];
const bgm = { pause: vi.fn(() => true), resume: vi.fn() };

beforeEach(async () => {
  vi.resetModules();
  vi.clearAllMocks();
  ({ phone } = await import("@simulator/phone"));
  session = await import("./audioSession");
  session.registerBgmSessionHooks(bgm);
});

const acquire = async (...args: Parameters<Session["acquireAudioSession"]>) => {
  const result = await session.acquireAudioSession(...args);
  if (!result.ok) throw new Error(result.blockedBy);
  return result.lease;
};

describe("who gets the audio session", () => {
  it("lets a stronger owner in only when the weaker one has stopped, and resumes the sound once at the end", async () => {
    const order: string[] = [];
    const onPreempt = async () => void order.push(`speech stopped for ${session.getActiveAudioSessionOwner()}`);
    const speech = await acquire("tts", { onPreempt });
    const voice = await acquire("voice_input");
    order.push("voice");
    expect(phone.audio.isHeld()).toBe(true);
    expect(order).toEqual(["speech stopped for voice_input", "voice"]);
    expect(await speech.release()).toBe(false);
    expect([speech.isActive(), voice.isActive()]).toEqual([false, true]);
    expect(bgm.resume).not.toHaveBeenCalled();
    expect(await voice.release()).toBe(true);
    expect(bgm.pause).toHaveBeenCalledOnce();
    expect(bgm.resume).toHaveBeenCalledOnce();
    expect(phone.audio.mode()).toMatchObject({ interruption: "mixWithOthers", playsInBackground: true });
    expect(phone.audio.isHeld()).toBe(false);
  });

  it("refuses an equal or weaker owner and background sound", async () => {
    await acquire("sleep_monitor");
    // Whoever listens to another app until he sleeps hears it as loud as before.
    expect(phone.audio.isHeld()).toBe(false);
    for (const owner of ["sleep_monitor", "voice_input", "tts"] as const) {
      expect(await session.acquireAudioSession(owner)).toEqual({ ok: false, blockedBy: "sleep_monitor" });
    }
    expect(await session.prepareBgmAudioSession()).toBe(false);
  });

  it("keeps the background sound under speech while somebody asks for it", async () => {
    session.setTtsShouldDuckOthers(false);
    session.setTtsShouldDuckOthers(true);
    const lease = await acquire("tts");
    expect(bgm.pause).not.toHaveBeenCalled();
    expect(phone.audio.mode()?.interruption).toBe("duckOthers");
    await lease.release();
    await acquire("tts", { background: true });
    expect(phone.audio.mode()).toMatchObject({ interruption: "doNotMix", playsInBackground: true });
  });

  it("gives everything back when the phone refuses the mode", async () => {
    const speech = await acquire("tts");
    phone.audio.refusesModes = true;
    expect(await session.acquireAudioSession("voice_input")).toEqual({ ok: false, blockedBy: "audio_mode_error" });
    expect([speech.isActive(), phone.audio.isHeld()]).toEqual([false, false]);
    expect(session.getActiveAudioSessionOwner()).toBeNull();
    expect(bgm.resume).toHaveBeenCalledOnce();
  });
});
