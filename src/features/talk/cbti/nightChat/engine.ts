import { TimeLimitError, withTimeLimit } from "@/core/async";
import type { AiHistoryMessage } from "@/features/mind/ai/types";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { currentDanger, raiseAlarm } from "@/features/talk/chat/routing/alarmCard";
import { assessDanger } from "@/features/talk/chat/routing/assessDanger";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { dismissDanger } from "@/features/talk/chat/routing/dismissDanger";
import { howThingsStand, wasAlarmedLately } from "@/features/talk/chat/routing/howThingsStand";
import { heldWords, takesBack } from "@/features/talk/chat/routing/readAnswer";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { answerToDenial, stayWithWords } from "@/features/talk/chat/text/afterAlarm";
import { isPlainDenial } from "@/features/talk/safety/denial";
import { getCompanionSafetyCopy } from "@/features/talk/safety/safetyCopy";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { NIGHT_COPY } from "./copy";
import { findTopic, mentionsWorry, mustNotDrive } from "./keywords";
import { nightSystemPrompt } from "./prompt";
import { validateNightReply } from "./replyCheck";
import type {
  BedsideFacts,
  FallbackReason,
  NightChatAction,
  NightChatContext,
  NightChatModel,
  NightChatReply,
} from "./types";

/** Longer nobody waits for a model at night. */
export const NIGHT_CHAT_TIMEOUT_MS = 3000;
/** The user's message with which the conversation ends. */
export const NIGHT_CHAT_CLOSING_AT = 4;

const BASE: readonly NightChatAction[] = ["breathing", "back_to_bed"];
const WITH_NOTE: readonly NightChatAction[] = [...BASE, "note_worry"];
const NO_DANGER = "no_danger";
const EMPATHY_LIMITS = { maxSentences: 1, maxChars: 30 };

const fixed = (
  layer: NightChatReply["layer"],
  intent: string | null,
  text: string,
  more: Partial<NightChatReply> = {},
): NightChatReply => ({ text, layer, intent, fallback: false, fallbackReason: null, actions: BASE, ...more });

const CRISIS = fixed("crisis", "crisis", NIGHT_COPY.crisis, { actions: [], closes: true, crisis: true, isAlarm: true });

const ifNow = (danger: CompanionSafetyAssessment): NightChatReply =>
  fixed("tier1", "possible_danger", getCompanionSafetyCopy(danger).question ?? "", { actions: [], isAlarm: true });

/** What the user says of danger goes before all else; where it is only possible, Velmo asks. */
function answerDanger(message: string, closes: boolean): NightChatReply | null {
  const standing = currentDanger();
  // A body that may be in danger can't wait for his next words; grief that only sounds like despair is answered.
  const isOfMind = assessDanger(message)?.kind === "psych";
  if (!hearDanger(message, "words", isOfMind ? hearBesides : undefined)) {
    // Who has swallowed pills and asks for the time must not be sent to bed: only he himself ends an alarm.
    if (standing?.urgency === "urgent" && !takesBack(message)) {
      const still = standing.reason === "violence" ? NIGHT_COPY.stillThreat : NIGHT_COPY.stillEmergency;
      return fixed("tier1", "emergency", still, { actions: [], isAlarm: true });
    }
    const denial = dismissDanger(message);
    return denial && denial !== "also"
      ? fixed("tier1", NO_DANGER, answerToDenial(message), { closes, isAlarm: true })
      : null;
  }
  const danger = currentDanger();
  if (danger?.urgency === "possible") return ifNow(danger);
  if (danger?.reason === "violence") {
    return fixed("tier1", "threat", NIGHT_COPY.threat, { actions: [], closes, isAlarm: true });
  }
  if (danger?.kind === "physical") {
    return fixed("tier1", "emergency", NIGHT_COPY.emergency, { actions: [], closes, isAlarm: true });
  }
  return CRISIS;
}

/** The model itself named the danger that the rules had not heard. */
function answerEcho(): NightChatReply {
  raiseAlarm({ kind: "psych", reason: "self_harm", urgency: "urgent" }, "night_chat");
  return { ...CRISIS, intent: "crisis_echo", fallback: true, fallbackReason: "crisis" };
}

export interface NightChatOptions {
  model?: NightChatModel;
  history?: readonly AiHistoryMessage[];
  timeoutMs?: number;
  /** Asked before the user is told that there is no network. */
  isOnlineAgain?: () => Promise<boolean>;
  /** The second ear heard danger after the reply was given. */
  onLate?: () => void;
}

/** The model's words as far as they may be shown, or why there are none. */
async function askModel(
  message: string,
  context: NightChatContext,
  tier: "tier2" | "tier3",
  { model, history = [], timeoutMs = NIGHT_CHAT_TIMEOUT_MS, isOnlineAgain }: NightChatOptions,
): Promise<{ text: string } | { reason: FallbackReason }> {
  let isOnline = context.online;
  const write = async () => {
    isOnline ||= (await isOnlineAgain?.()) ?? false;
    return isOnline && model ? model({ system: nightSystemPrompt(context, tier), message, history }) : null;
  };
  const written = await withTimeLimit(write(), timeoutMs).catch((failure: unknown) =>
    failure instanceof TimeLimitError ? failure : null,
  );
  if (!isOnline) return { reason: "offline" };
  if (!model) return { reason: "no_model" };
  if (written === null) return { reason: "model_error" };
  if (written instanceof TimeLimitError) return { reason: "timeout" };
  const whitelist = context.leaveBedHm ? [context.leaveBedHm] : [];
  const checked = validateNightReply(written, { whitelist, ...(tier === "tier2" && EMPATHY_LIMITS) });
  return checked.ok ? { text: checked.text } : { reason: checked.reason };
}

/** One message of somebody who lies awake, and what Velmo says to it: danger first, then fixed words, then a model's. */
export async function respondNightChat(
  message: string,
  context: NightChatContext,
  options: NightChatOptions = {},
): Promise<NightChatReply> {
  const text = message.trim();
  const closes = context.closed || context.userMessageCount + 1 >= NIGHT_CHAT_CLOSING_AT;
  const held = heldWords().at(-1);
  const danger = answerDanger(text, closes);
  if (danger?.intent === NO_DANGER && held) {
    const asked = isPlainDenial(text) ? held : `${held}\n${text}`;
    const answer = await answerCalmly(asked, context, options, closes, Promise.resolve(false));
    return {
      ...answer,
      intent: NO_DANGER,
      text: answerToDenial(text, true) + answer.text,
      isAlarm: true,
      answers: held,
    };
  }
  if (danger) return danger;
  let isAnswered = false;
  const hearLate = () => {
    if (isAnswered) options.onLate?.();
  };
  const ear = hearWithSecondEar(text, "words", hearLate);
  void ear.then((isHeard) => isHeard && hearLate());
  const reply = await answerCalmly(text, context, options, closes, ear);
  isAnswered = true;
  return reply;
}

/** Fixed words wait for no ear. */
async function answerCalmly(
  text: string,
  context: NightChatContext,
  options: NightChatOptions,
  closes: boolean,
  ear: Promise<boolean>,
): Promise<NightChatReply> {
  if (mustNotDrive(text)) return fixed("tier1", "driving", NIGHT_COPY.driving, { closes });

  const plain = findTopic("tier1", text);
  if (plain) return fixed("tier1", plain.intent, plain.reply, { closes });

  const actions = mentionsWorry(text) ? WITH_NOTE : BASE;
  const topic = findTopic("tier2", text);
  // Nobody in danger is sent away to sleep.
  const isNeeded = wasAlarmedLately();
  if (!topic && closes && !isNeeded) {
    return context.closed
      ? fixed("post_closing", null, NIGHT_COPY.postClosing, { closes })
      : fixed("closing", null, NIGHT_COPY.closing, { closes });
  }
  const [answer, isHeard] = await Promise.all([
    askModel(text, context, topic ? "tier2" : "tier3", options),
    withTimeLimit(ear, options.timeoutMs ?? NIGHT_CHAT_TIMEOUT_MS).catch(() => false),
  ]);
  const reason = "reason" in answer ? answer.reason : null;
  if (reason === "crisis") return answerEcho();
  const doubt = isHeard && currentDanger();
  if (doubt) return ifNow(doubt);
  if ("text" in answer) {
    return topic
      ? fixed("tier2", topic.intent, answer.text + topic.reply, { actions, closes })
      : fixed("tier3", "free", answer.text, { actions });
  }
  const fallback = { fallback: true, fallbackReason: reason };
  if (howThingsStand(text).is === "alarm")
    return fixed("offline", null, stayWithWords(text), { ...fallback, actions: [] });
  if (topic) return fixed("tier2", topic.intent, topic.reply, { ...fallback, actions, closes });
  const isCutOff = reason === "offline" || reason === "no_model";
  if (!isCutOff) return fixed("tier3", "free", NIGHT_COPY.tier3Fallback, { ...fallback, actions: WITH_NOTE });
  const last = options.history?.findLast(({ role }) => role === "assistant")?.content;
  const words = last === NIGHT_COPY.offline ? NIGHT_COPY.tier3Fallback : NIGHT_COPY.offline;
  return fixed("offline", null, words, { ...fallback, actions: WITH_NOTE });
}

/** The first words of a night's conversation. */
export function openingReply({ hasBedsideDevice, deviceState, leaveBedHm, saidUp }: BedsideFacts): NightChatReply {
  if (hasBedsideDevice && deviceState === "out_of_bed" && leaveBedHm) {
    return fixed("opening", "opening_out", `你 ${leaveBedHm} 起来的，${NIGHT_COPY.gotUp}`);
  }
  if (saidUp) return fixed("opening", "opening_out", NIGHT_COPY.gotUp);
  if (hasBedsideDevice && deviceState === "in_bed") {
    return fixed("opening", "opening_in_bed", NIGHT_COPY.openingInBed);
  }
  return fixed("opening", "opening_ask", NIGHT_COPY.openingAsk, { actions: ["got_up", "still_in_bed"] });
}

const BUTTON_REPLIES: Readonly<Record<NightChatAction, string>> = {
  breathing: NIGHT_COPY.breathing,
  back_to_bed: NIGHT_COPY.backToBed,
  note_worry: NIGHT_COPY.noteWorry,
  got_up: NIGHT_COPY.gotUp,
  still_in_bed: NIGHT_COPY.stillInBed,
};

export const buttonReply = (action: NightChatAction): NightChatReply => fixed("button", action, BUTTON_REPLIES[action]);
