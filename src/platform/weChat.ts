/*
 * Shares pictures and web pages through WeChat's native module and turns failures into results
 * with a message for the user. A share first listens for the answer, then registers the app if
 * that is still to do, checks module and client, opens WeChat and waits. The native callback tells
 * whether WeChat could be opened; how the share ended comes later as an event. The registration
 * flag lives inside createWeChat, and the exports at the end are one instance bound to the real
 * module.
 */
import { DeviceEventEmitter, NativeModules } from "react-native";
import { TimeLimitError, withTimeLimit } from "@/core/async";
import { createLog, failureText } from "@/core/log";

const APP_ID = process.env.EXPO_PUBLIC_WECHAT_APP_ID ?? "";
const ANSWER_LIMIT_MS = 120_000;
const log = createLog("wechat");

type Callback<T> = (failure: unknown, result: T) => void;

/** The functions of the WeChat SDK's module that the app relies on. */
export interface WeChatModule {
  registerApp(appId: string, universalLink: string, done: Callback<unknown>): void;
  isWXAppInstalled(done: Callback<boolean>): void;
  shareLocalImage?(image: { imageUrl: string; scene: WeChatScene }, done: Callback<boolean>): void;
  shareWebpage?(page: WeChatPage & { scene: WeChatScene }, done: Callback<boolean>): void;
}

interface WeChatAnswer {
  type: string;
  errCode: number;
  errStr?: string;
}

/** 0 is a chat, 1 the user's moments. */
export type WeChatScene = 0 | 1;

export interface WeChatPage {
  webpageUrl: string;
  title: string;
  description: string;
  thumbImageUrl: string;
}

export type WeChatShareResult = { ok: true } | { ok: false; cancelled?: boolean; message: string };

/** What the bridge stands on; tests bring their own. */
export interface WeChatPorts {
  appId: string;
  findModule(): WeChatModule | undefined;
  subscribe(listener: (answer: WeChatAnswer) => void): () => void;
}

/**
 * Makes a promise of a native call that answers through a callback. Any truthy failure rejects; if
 * the callback is never called, the promise stays open, as no time limit applies here.
 */
const ask = <T>(call: (done: Callback<T>) => void): Promise<T> =>
  new Promise((resolve, reject) => call((failure, result) => (failure ? reject(failure) : resolve(result))));

export function createWeChat({ appId, findModule, subscribe }: WeChatPorts) {
  let isRegistered = false;

  /** A failed registration is only logged, and tried again by the next share. */
  async function initWeChat(): Promise<void> {
    if (!appId || isRegistered) return;
    const module = findModule();
    if (!module) return log.warn("native module RCTWeChat not found");
    try {
      await ask((done) => module.registerApp(appId, "", done));
      // Set only after success, so that a failure leaves the next share free to try again.
      isRegistered = true;
    } catch (failure) {
      log.warn("registerApp failed:", failure);
    }
  }

  /** Takes the next answer of a share; begins to listen before WeChat is opened. */
  function nextAnswer() {
    let release = () => {};
    const answer = new Promise<WeChatAnswer>((resolve) => {
      // Answers of other types, such as a login's, are passed over and the wait goes on.
      release = subscribe((given) => given.type === "SendMessageToWX.Resp" && resolve(given));
    });
    return { answer, release };
  }

  async function share(open: (module: WeChatModule) => Promise<boolean>): Promise<WeChatShareResult> {
    if (!appId) return { ok: false, message: "微信分享仅支持 Android App" };
    // Listening starts before the first await, since an answer that comes while nobody listens
    // would be lost.
    const waiting = nextAnswer();
    try {
      await initWeChat();
      const module = findModule();
      // This must be checked before opening: the optional call further down would skip a missing
      // function, and its promise would never settle.
      if (!module?.shareLocalImage) return { ok: false, message: "微信 SDK 未就绪，请重新安装 App" };
      if (!(await ask<boolean>((done) => module.isWXAppInstalled(done)))) {
        return { ok: false, message: "请先安装微信客户端" };
      }
      if (!(await open(module))) return { ok: false, message: "无法唤起微信" };
      // The limit covers only the wait for the answer, because the user may stay in WeChat and
      // never come back.
      const { errCode, errStr } = await withTimeLimit(waiting.answer, ANSWER_LIMIT_MS);
      if (errCode === 0) return { ok: true };
      if (errCode === -2) return { ok: false, cancelled: true, message: "已取消分享" };
      // An empty text is replaced as well as a missing one, so the user is always told something.
      return { ok: false, message: errStr || "微信分享失败" };
    } catch (failure) {
      const message = failure instanceof TimeLimitError ? "分享超时" : failureText(failure);
      return { ok: false, message: message || "微信分享失败" };
    } finally {
      // Runs on every way out, early returns included; otherwise each share would leave a listener
      // behind.
      waiting.release();
    }
  }

  return {
    isWeChatSupported: (): boolean => appId !== "",
    initWeChat,
    shareLocalImageToWeChat: (path: string, scene: WeChatScene): Promise<WeChatShareResult> => {
      const imageUrl = path.startsWith("file://") ? path : `file://${path}`;
      return share((module) => ask((done) => module.shareLocalImage?.({ imageUrl, scene }, done)));
    },
    shareWebpageToWeChat: (page: WeChatPage, scene: WeChatScene): Promise<WeChatShareResult> =>
      share((module) => {
        // Thrown inside share's try block, so the caller gets it as a result that is not ok, not
        // as a rejection.
        if (!module.shareWebpage) throw new Error("当前版本不支持链接分享");
        return ask((done) => module.shareWebpage?.({ ...page, scene }, done));
      }),
  };
}

export const { isWeChatSupported, initWeChat, shareLocalImageToWeChat, shareWebpageToWeChat } = createWeChat({
  appId: APP_ID,
  // Looked up at each call, and the first name that is present wins.
  findModule: () => NativeModules.RCTWeChat ?? NativeModules.WechatLib ?? NativeModules.WeChat,
  subscribe(listener) {
    const subscription = DeviceEventEmitter.addListener("WeChat_Resp", listener);
    return () => subscription.remove();
  },
});
