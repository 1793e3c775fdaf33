import { bareTexts } from "@/core/bareTexts";
import { createEmitter } from "@/core/emitter";
import { asOneOf, asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { CHAT_STYLES, type ChatStyle, type ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import { kv } from "@/platform/kv";

const mode = createStoredState<ChatStyleMode>({
  key: "@velmo_companion_chat_style_v1",
  storage: kv,
  follows: "account",
  showsEarly: true,
  empty: () => "auto",
  decode: (stored) => asOneOf(asRecord(stored)?.mode, ["auto", ...CHAT_STYLES] as const) ?? "auto",
  encode: (value) => ({ mode: value }),
});

const lastAutoStyle = createStoredState<ChatStyle | null>({
  key: "@velmo_companion_last_auto_style_v1",
  storage: bareTexts(kv),
  follows: "account",
  empty: () => null,
  decode: (stored) => asOneOf(stored, CHAT_STYLES) ?? null,
});

const changed = createEmitter<[mode: ChatStyleMode, previous: ChatStyleMode]>();
export const subscribeCompanionChatStyleChange = changed.subscribe;

export const loadCompanionChatStyleMode = (): Promise<ChatStyleMode> => mode.load();
export const companionChatStyleMode = mode;

/** Rejects when the phone could not keep the choice; it is then as before. */
export async function saveCompanionChatStyleMode(next: ChatStyleMode): Promise<ChatStyleMode> {
  const previous = await mode.load();
  if (!(await mode.change(() => next))) {
    void mode.change(() => previous);
    throw new Error("chat_style_not_saved");
  }
  changed.emit(next, previous);
  return next;
}

export const loadLastResolvedAutoStyle = (): Promise<ChatStyle | null> => lastAutoStyle.load();
export const getLastResolvedAutoStyleSync = (): ChatStyle | null => lastAutoStyle.get();
export const subscribeLastResolvedAutoStyle = lastAutoStyle.subscribe;
export const saveLastResolvedAutoStyle = (style: ChatStyle): void => void lastAutoStyle.change(() => style);
