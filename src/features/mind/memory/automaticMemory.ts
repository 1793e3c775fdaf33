import { createLog } from "@/core/log";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { addMemory } from "./memoryOperations";
import { captureMemoryScope, isMemoryScopeCurrent } from "./memoryScope";

const log = createLog("memory");

/** Off until the user wants it; stored as 1 or 0. */
export const automaticMemory = createStoredState<boolean>({
  key: "@velmo_auto_memory_v1",
  storage: kv,
  follows: "account",
  showsEarly: true,
  empty: () => false,
  decode: (stored) => stored === 1,
  encode: (isOn) => Number(isOn),
});

export const isAutomaticMemoryEnabled = (): Promise<boolean> => automaticMemory.load();

/** Switches the automatic memory. Fails when that could not be stored; it is then as before. */
export async function setAutomaticMemoryEnabled(on: boolean): Promise<void> {
  const previous = await automaticMemory.load();
  if (await automaticMemory.change(() => on)) return;
  void automaticMemory.change(() => previous);
  throw new Error("auto_memory_not_saved");
}

const PREFERENCE = /^我(?:更喜欢|喜欢|偏好|习惯)([一-鿿\w ]{2,48})[。！!]?$/;
const HEDGES = /[说讲问想建议也但就吗么呢可能好像如果有时以前曾经]/;
const PRIVATE =
  /病|药|诊断|癌|死|自残|伤害|情绪|焦虑|抑郁|性|地址|住在|门牌|手机号码?|联系电话|微信号|身份证|银行卡|密码|验证码|联系方式|医院|酒|烟|\d{5}/;

/** A plain, harmless preference, and nothing else. */
function readPreference(text: string): string | null {
  const message = text.trim();
  const liked = PREFERENCE.exec(message)?.[1];
  return liked && !HEDGES.test(liked) && !PRIVATE.test(message) ? message : null;
}

/** Keeps what the user said of their likes, if they allow it. Never disturbs the reply. */
export async function extractMemoriesFromTurn(
  userText: string,
  sourceMessageId: string,
  scope = captureMemoryScope(),
): Promise<void> {
  const text = readPreference(userText);
  if (!text) return;
  try {
    if (!(await isAutomaticMemoryEnabled()) || !isMemoryScopeCurrent(scope)) return;
    const memory = { kind: "preference", text, source: "chat", salience: 0.55 } as const;
    await addMemory({ ...memory, sourceMessageId, sourceVerified: true }, scope);
  } catch (failure) {
    if (isMemoryScopeCurrent(scope)) log.warn("automatic save failed", failure);
  }
}
