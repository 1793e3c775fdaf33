/*
 * Holds the Chinese names of the chat styles and turns a mode, or a mode with the style it
 * resolved to, into display text. The picker options take their labels from the same table, so a
 * renamed style changes everywhere at once.
 */
import type { ChatStyle, ChatStyleMode } from "./chatStyleTypes";

export const CHAT_STYLE_MODE_LABELS: Readonly<Record<ChatStyleMode, string>> = {
  auto: "自动",
  chat: "陪伴",
  explain: "解惑",
  consult: "专业",
};

/** The choices of the style picker, in its order. */
export const COMPANION_CHAT_STYLE_OPTIONS: readonly { value: ChatStyleMode; label: string; description: string }[] = [
  {
    value: "auto",
    label: CHAT_STYLE_MODE_LABELS.auto,
    description: "根据你这句话的需求，选择陪伴、解惑或专业。",
  },
  {
    value: "chat",
    label: CHAT_STYLE_MODE_LABELS.chat,
    description: "适合倾诉、分享日常或聊聊此刻的感受。",
  },
  {
    value: "explain",
    label: CHAT_STYLE_MODE_LABELS.explain,
    description: "先给结论，再把原理和方法讲清楚。",
  },
  {
    value: "consult",
    label: CHAT_STYLE_MODE_LABELS.consult,
    description: "适合评估个人睡眠困扰，了解可以做什么和何时需要就医。",
  },
];

export const styleModeLabel = (mode: ChatStyleMode): string => CHAT_STYLE_MODE_LABELS[mode];
export const styleLabel = (style: ChatStyle): string => CHAT_STYLE_MODE_LABELS[style];

/**
 * Only "auto" shows what it resolved to: auto with explain gives "自动·解惑", and plain "自动" while
 * nothing is resolved. A mode picked by hand ignores `resolved`.
 */
export const chatStyleModeDisplayLabel = (mode: ChatStyleMode, resolved?: ChatStyle): string =>
  mode === "auto" && resolved ? `${styleModeLabel(mode)}·${styleLabel(resolved)}` : styleModeLabel(mode);
