import { createEmitter } from "@/core/emitter";
import { captureMemoryScope, subscribeMemoryScopeInvalidated } from "@/features/mind/memory/memoryScope";
import { transcribeAudioUri } from "@/features/sound/voice/hear/transcribe";
import type { VoiceClip } from "@/features/sound/voice/hear/voiceClip";
import {
  createVoiceMessageQueue,
  VOICE_DRAFT_LIMIT,
  type VoiceQueueItem,
} from "@/features/sound/voice/hear/voiceMessageQueue";
import { createVoiceRequestId } from "@/features/sound/voice/requestId";
import { deleteTemporaryClip, retainVoiceFile, subscribeVoiceRecordingReset } from "@/features/sound/voice/voiceFiles";
import { getConsultSessionRevision } from "@/features/talk/consult/sessionStore";
import { subscribePrivacyConsent } from "@/features/user/consent/consentStore";
import { newMessage } from "../model/chatMessage";
import { appendVoiceDraft, changeVoiceDraft, isVoiceDraft } from "../model/chatStore";
import { assessDanger } from "../routing/assessDanger";
import type { ChatSession } from "./chatSession";
import { isForPlaying, readMessage } from "./readMessage";
import { sendMessage } from "./sendMessage";

/** What was spoken stands in the conversation at once, and becomes a message as soon as its words are known. */
export function createVoiceDrafts(session: ChatSession) {
  const { screen } = session;
  const sizeChanged = createEmitter();
  const queue = createVoiceMessageQueue({
    recognize: (uri, operationId, signal) => transcribeAudioUri(uri, { operationId, signal, deleteAfter: false }),
    async submit(id, text, isLate) {
      await sendMessage(session, text, { replaceMessageId: id, ...(isLate && { speak: false }) });
      if (isVoiceDraft(id)) throw new Error("not taken");
    },
    isUrgent: (text) =>
      assessDanger(text) !== null || isForPlaying(readMessage(text, { lastAnswer: session.lastAnswer })),
    isBusy: () => session.isBusy,
    context: () => [captureMemoryScope(), session.safetyGeneration, getConsultSessionRevision()].join(":"),
    update: (id, voicePending) => void changeVoiceDraft(id, (draft) => ({ ...draft, voicePending })),
    remove: (id) => void changeVoiceDraft(id, () => null),
    onSize: () => sizeChanged.emit(),
  });
  const isFull = () => queue.size() >= VOICE_DRAFT_LIMIT;

  function add({ uri, durationMs, realtime, text }: Omit<VoiceQueueItem, "id" | "release">) {
    const deleteRecording = () => {
      if (uri) void deleteTemporaryClip(uri);
    };
    if (isFull()) {
      realtime?.cancel();
      deleteRecording();
      return screen.toast("先处理待发送的语音，再继续说话");
    }
    const id = createVoiceRequestId();
    const voicePending = { durationMs, status: uri ? "queued" : "ready" } as const;
    void appendVoiceDraft({ ...newMessage(), id, role: "user", text: "", voicePending });
    const letGo = uri ? retainVoiceFile(uri) : undefined;
    const release = () => {
      letGo?.();
      deleteRecording();
    };
    queue.add({ id, uri, durationMs, realtime, text, release });
    screen.scrollToBottom();
  }

  return {
    handleVoiceClip: (clip: VoiceClip) => add(clip),
    handleVoiceTranscript(text: string) {
      if (text.trim()) add({ text: text.trim(), durationMs: 0 });
    },
    voiceMessageActions: { retry: queue.retry, dismiss: queue.dismiss, confirm: queue.confirm },
    isFull,
    subscribeSize: sizeChanged.subscribe,
    /** Nothing spoken outlives its account, the consent to have it recognised, or the screen: until the returned function is called. */
    open(): () => void {
      const clear = () => queue.clear(true);
      const unsubscribe = [
        subscribeMemoryScopeInvalidated(clear),
        subscribeVoiceRecordingReset(clear),
        subscribePrivacyConsent(({ cloudVoiceStt }) => {
          if (!cloudVoiceStt) clear();
        }),
      ];
      return () => {
        for (const end of unsubscribe) end();
        clear();
      };
    },
  };
}

export type VoiceMessageActions = ReturnType<typeof createVoiceDrafts>["voiceMessageActions"];
