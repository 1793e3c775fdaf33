import { isWeChatSupported } from "@/platform/weChat";

export type WeChatAuthorisation = { ok: true; code: string } | { ok: false; message: string };

export const isWeChatLoginSupported = isWeChatSupported;

/** The build carries no WeChat app, so nobody can be sent there to agree. */
export const weChatLogin = async (): Promise<WeChatAuthorisation> => ({
  ok: false,
  message: isWeChatSupported() ? "未配置微信 AppID" : "微信登录仅支持 Android App",
});
