import { asFlag, asNumber, asRecord } from "@/core/read";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { callServer } from "@/features/user/account/serverCall";
import { ensureApiSession } from "@/features/user/account/session";

export interface ProbeResult {
  ok: boolean;
  /** The server wasn't reached at all: the phone itself has no network. */
  isOffline?: boolean;
  /** Findings, each a line for the user. */
  steps: string[];
}

function providerHint(provider: unknown): string {
  const { status, retryAfterSec } = asRecord(provider) ?? {};
  const wait = asNumber(retryAfterSec);
  if (status === "available") return "可用";
  if (status === "circuit_open") return `暂时熔断${wait ? `，约 ${wait} 秒后重试` : ""}`;
  return status === "not_configured" ? "未配置" : "状态未知";
}

/** Finds out why no reply came, without asking the AI or a voice for anything. Never rejects. */
export async function probeAiConnectivity(): Promise<ProbeResult> {
  if (!isApiEnabled()) return { ok: false, steps: ["服务地址未配置"] };
  const health = await callServer({ path: "/health", access: "none", timeoutMs: 12_000 });
  if (!health.ok && health.error !== "no_body") {
    const reason = health.error === "timeout" ? "连接超时" : health.status ? `HTTP ${health.status}` : "网络不可达";
    // The server refuses nobody here: a refusal, or a page, comes from a network on the way.
    const isOffline = /^(network|invalid_body|http_4..)$/.test(health.error);
    return { ok: false, isOffline, steps: [`服务健康检查失败：${reason}`] };
  }
  const state = asRecord(health.data) ?? {};
  const hasDatabase = asFlag(state.db) !== false;
  const hasAi = state.deepseekConfigured === true;
  const steps = [hasDatabase ? "API 与数据库连接正常" : "API 可达，但数据库状态异常"];
  if (!hasAi) steps.push("AI 对话服务未配置");
  if (!(await ensureApiSession().catch(() => null))) {
    return { ok: false, steps: [...steps, "安全会话建立失败，请检查网络或稍后重试"] };
  }
  steps.push("安全会话正常");
  const providers = await callServer({ path: "/health/providers", access: "none", timeoutMs: 8000 });
  const voice = asRecord(asRecord(providers.data)?.voice);
  if (providers.ok) steps.push(`语音识别：${providerHint(voice?.stt)}`, `神经朗读：${providerHint(voice?.tts)}`);
  else steps.push("语音状态暂时无法读取");
  return { ok: hasDatabase && hasAi, steps: [...steps, "本次诊断未调用任何计费 AI 或语音生成接口"] };
}
