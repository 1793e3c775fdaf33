import { useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { chatWithVelmo } from "@/features/mind/ai/creativeTexts";
import { PATIENCE_MS } from "@/features/mind/ai/patience";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { recallForReply } from "@/features/mind/memory/replyMemories";
import { assembleCompanionSystemPrompt } from "@/features/mind/velmo/persona/companionPrompt";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { newMessage } from "@/features/talk/chat/model/chatMessage";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { messagesToAiHistory } from "@/features/talk/chat/routing/aiHistory";
import { currentDanger } from "@/features/talk/chat/routing/alarmCard";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { dismissDanger } from "@/features/talk/chat/routing/dismissDanger";
import { wasAlarmedLately, wasTakenBackLately } from "@/features/talk/chat/routing/howThingsStand";
import { heldWords } from "@/features/talk/chat/routing/readAnswer";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { answerToDenial, stayWithWords } from "@/features/talk/chat/text/afterAlarm";
import { wrapDrowsyReply } from "@/features/talk/chat/text/drowsy";
import { resolveChatFallback, sayFirst } from "@/features/talk/chat/turn/localReply";
import { carryOut } from "@/features/talk/companion/carryOut";
import { addToDraft } from "@/features/talk/companion/chat/composerDraft";
import { areAllAnswersForAi } from "@/features/user/profile/personaForAi";
import { userProfile } from "@/features/user/profile/profileStore";
import type { SleepPersona } from "@/features/user/profile/types";
import { openPage, showToast } from "@/ui";
import { closePage } from "@/ui/pages";
import { velmoNow } from "../velmoNow";
import { refusalToTalk } from "../ways";

function greet(persona: SleepPersona | null): ChatMessage {
  const { greeting } = velmoNow(persona).snapshot;
  const name = persona?.nickname ? `${persona.nickname}，` : "";
  const text = wasAlarmedLately() ? stayWithWords() : greeting || `${name}我在这儿～想聊什么？`;
  // The greeting may hold an answer of the questionnaire that the user keeps from the AI.
  return { id: "greet", role: "ai", text, memoryControl: !areAllAnswersForAi() };
}

async function askVelmo(said: string, earlier: readonly ChatMessage[], persona: SleepPersona | null): Promise<string> {
  const { snapshot, pendingNotes, isDrowsy } = velmoNow(persona);
  const systemPrompt = assembleCompanionSystemPrompt({
    style: "chat",
    styleMeta: { source: "auto", redFlag: false, continuation: earlier.length > 1 },
    snapshot,
    scene: "pet_chat_sheet",
    persona,
    pendingNotes,
    memories: recallForReply(said),
    userMessage: said,
    isAfterAlarm: wasAlarmedLately(),
    isAlarmTakenBack: wasTakenBackLately(),
  });
  const fallback = resolveChatFallback("chat", said, userProfile.get(), { isDrowsy, history: earlier });
  const { text } = await chatWithVelmo(said, messagesToAiHistory(earlier), fallback, persona, systemPrompt, {
    timeoutMs: PATIENCE_MS.fewWords,
  });
  return sayFirst(said, (isDrowsy ? wrapDrowsyReply(text) : text).trim());
}

/** A few words with Velmo, which last as long as their sheet is open. Nothing of them is kept but what she is asked to remember. */
export function useQuickChat(isOpen: boolean, persona: SleepPersona | null) {
  const [messages, setMessages] = useState<readonly ChatMessage[]>([]);
  const [isBusy, setBusy] = useState(false);
  /** Counts openings, questions and alarms: a reply that belongs to an earlier one comes too late. */
  const turn = useRef(0);

  const begin = useEffectEvent(() => {
    turn.current += 1;
    setBusy(false);
    setMessages([greet(persona)]);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: somebody else's conversation begins anew, too
  useLayoutEffect(() => {
    if (isOpen) begin();
  }, [isOpen, persona]);

  const add = (message: ChatMessage) => setMessages((all) => [...all, message]);

  /** Danger was told: nobody answers it as small talk, now or later, and an answer that stands there goes. */
  function stopFor(messageId: string | undefined) {
    turn.current += 1;
    setBusy(false);
    setMessages((all) =>
      all
        .filter(({ role }, at) => role === "user" || all[at - 1]?.id !== messageId)
        .map((one) => (one.id === messageId ? { ...one, memoryControl: true } : one)),
    );
  }

  async function answer(question: ChatMessage) {
    turn.current += 1;
    const mine = turn.current;
    const isAwaited = () => turn.current === mine;
    const scope = captureMemoryScope();
    setBusy(true);
    const stop = () => stopFor(question.id);
    const alarm = hearWithSecondEar(question.text, "words", stop).then((isHeard) => {
      if (isHeard && isAwaited()) stop();
      return isHeard;
    });
    const text = await (carryOut(question.text, () => alarm, messages) ?? askVelmo(question.text, messages, persona));
    await alarm;
    if (!isAwaited()) return;
    setBusy(false);
    // Danger may have been told meanwhile, in what his words had no room for.
    if (isMemoryScopeCurrent(scope) && !currentDanger()) add({ ...newMessage(), role: "ai", text });
  }

  /** Answers whether the words were taken: a Velmo who sleeps gets them as a note. */
  function send(draft: string): boolean {
    const question: ChatMessage = { ...newMessage(), role: "user", text: draft.trim() };
    if (!question.text) return false;
    if (hearDanger(question.text, "words", hearBesides)) {
      add(question);
      stopFor(question.id);
      return true;
    }
    if (isBusy) {
      showToast("上一条还在处理，稍等…");
      return false;
    }
    // Velmo has gone to rest during the conversation.
    if (!velmoNow(persona).snapshot.canChat) {
      showToast(refusalToTalk());
      addToDraft(question.text);
      closePage("petChat");
      openPage("petNote");
      return true;
    }
    const held = heldWords(question.text);
    const denial = dismissDanger(question.text);
    if (denial && denial !== "also") {
      // The AI may know now of the words that were held back.
      setMessages((all) => all.map((one) => (held.includes(one.text) ? { ...one, memoryControl: undefined } : one)));
      add({ ...question, memoryControl: true });
      add({ ...newMessage(), role: "ai", text: answerToDenial(question.text), memoryControl: true });
      return true;
    }
    add(question);
    void answer(question);
    return true;
  }

  const lastSaid = messages.findLast(({ role, memoryControl }) => role === "user" && !memoryControl)?.text;
  return { messages, isBusy, send, lastSaid };
}
