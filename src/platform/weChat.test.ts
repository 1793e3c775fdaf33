/*
 * Drives the WeChat bridge through ports of its own: a fake native module, and an emitter that
 * plays the part of WeChat's answer event. Each share runs until no timer is left, so delayed
 * answers and the time limit both take effect without real waiting. The cases then compare the
 * result that the caller would see.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createEmitter } from "@/core/emitter";
import { createWeChat, type WeChatModule, type WeChatPorts } from "./weChat";

const PICTURE = "/data/cache/card.png";
const answers = createEmitter<Parameters<Parameters<WeChatPorts["subscribe"]>[0]>>();
const answer = (errCode: number, errStr?: string) => answers.emit({ type: "SendMessageToWX.Resp", errCode, errStr });

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
});
afterEach(() => vi.useRealTimers());

function setUp(module: Partial<WeChatModule> | null = {}, appId = "wx1") {
  // The defaults describe a share that succeeds; a test overrides just the function that should
  // behave otherwise, and null stands for a phone without the module.
  const native: WeChatModule = {
    registerApp: vi.fn((_id, _link, done) => done(null, true)),
    isWXAppInstalled: (done) => done(null, true),
    shareLocalImage: vi.fn((_image, done) => {
      done(null, true);
      // The user looks around in WeChat first; other answers are not for us.
      setTimeout(() => answers.emit({ type: "SendAuth.Resp", errCode: 0 }), 10);
      setTimeout(() => answer(0), 20);
    }),
    ...module,
  };
  const weChat = createWeChat({
    appId,
    findModule: () => (module ? native : undefined),
    subscribe: answers.subscribe,
  });
  const share = async (path = PICTURE) => {
    const result = weChat.shareLocalImageToWeChat(path, 1);
    // The share can't be awaited before the clock moves, since its answer or its time limit hangs
    // on a timer.
    await vi.runAllTimersAsync();
    return result;
  };
  return { native, share, ...weChat };
}

it("shares a picture and registers the app once", async () => {
  const { native, share } = setUp();
  expect(await share()).toEqual({ ok: true });
  // A path that already has the scheme must not get it twice; both calls reach the module with the
  // same address.
  expect(await share(`file://${PICTURE}`)).toEqual({ ok: true });
  expect(native.registerApp).toHaveBeenCalledExactlyOnceWith("wx1", "", expect.any(Function));
  for (const [image] of vi.mocked(native.shareLocalImage!).mock.calls) {
    expect(image).toEqual({ imageUrl: `file://${PICTURE}`, scene: 1 });
  }
});

/**
 * Opens WeChat and goes on at once, so an answer may come before the share awaits it; it still
 * counts, because listening began earlier.
 */
const opens = (then: () => void): Partial<WeChatModule> => ({
  shareLocalImage: (_image, done) => {
    done(null, true);
    then();
  },
});

it.each<[string, Partial<WeChatModule> | null]>([
  ["微信 SDK 未就绪，请重新安装 App", null],
  ["微信 SDK 未就绪，请重新安装 App", { shareLocalImage: undefined }],
  ["请先安装微信客户端", { isWXAppInstalled: (done) => done(null, false) }],
  ["坏了", { isWXAppInstalled: (done) => done(new Error("坏了"), false) }],
  ["无法唤起微信", { shareLocalImage: (_image, done) => done(null, false) }],
  ["分享超时", opens(() => undefined)],
  ["没有权限", opens(() => answer(-4, "没有权限"))],
  ["微信分享失败", opens(() => answer(-1))],
])("says %s", async (message, module) => {
  // Where no answer is sent, running all timers takes the clock past the two-minute limit. Code -1
  // comes without a text and so gets the general message.
  expect(await setUp(module).share()).toEqual({ ok: false, message });
});

// Code -2 is the user's own choice and carries a flag, so callers can tell it from a failure
// without reading the message.
it("knows a cancelled share from a failed one, and touches nothing without an app id", async () => {
  expect(await setUp(opens(() => answer(-2))).share()).toEqual({ ok: false, cancelled: true, message: "已取消分享" });
  const { native, share, isWeChatSupported } = setUp({}, "");
  expect(isWeChatSupported()).toBe(false);
  expect(await share()).toEqual({ ok: false, message: "微信分享仅支持 Android App" });
  expect(native.registerApp).not.toHaveBeenCalled();
});
