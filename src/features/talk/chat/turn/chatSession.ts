import { createSerialQueue } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import type { ChatStyle } from "@/features/mind/velmo/persona/chatStyleTypes";
import { logConsultAnalytics } from "@/features/talk/consult/analytics";
import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import { pauseConsultSession } from "@/features/talk/consult/sessionStore";
import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { loadLastResolvedAutoStyle, subscribeCompanionChatStyleChange } from "../routing/styleModeStore";
import type { ChatScreen } from "./turnTypes";

interface SafetyNotice {
  scope: number;
  assessment: CompanionSafetyAssessment;
}

/** What lasts from one message to the next: who is being answered, in which style, and whether danger was heard. */
export class ChatSession {
  lastStyle: ChatStyle | null = null;
  /** The user chose another style since the last reply. */
  styleSwitched = false;
  /** Raised by every alarm, so that waiting drafts know of it. */
  safetyGeneration = 0;
  readonly safetyChanged = createEmitter();
  private turn: AbortController | null = null;
  private notice: SafetyNotice | null = null;
  private readonly pauses = createSerialQueue();

  constructor(readonly screen: ChatScreen) {}

  /** Follows the chosen style until the returned function is called. */
  open(): () => void {
    void loadLastResolvedAutoStyle().then((style) => {
      if (!this.lastStyle && !this.styleSwitched) this.lastStyle = style;
    });
    const unsubscribe = subscribeCompanionChatStyleChange((mode, previous) => {
      if (mode === previous) return;
      this.cancelTurn();
      if (mode === "chat" || mode === "explain") void this.pauseConsult();
      this.lastStyle = null;
      this.styleSwitched = true;
    });
    return () => {
      unsubscribe();
      this.cancelTurn();
    };
  }

  get isBusy(): boolean {
    return this.turn !== null;
  }

  beginTurn(): AbortController {
    this.turn = new AbortController();
    return this.turn;
  }

  endTurn(turn: AbortController): void {
    if (this.turn === turn) this.turn = null;
  }

  cancelTurn(): void {
    if (!this.turn) return;
    this.turn.abort();
    this.turn = null;
    this.screen.setTyping(false);
  }

  /** One after another; the next message waits for them. */
  pauseConsult(): Promise<ConsultSession | null> {
    const scope = captureMemoryScope();
    return this.pauses.run(async () => {
      if (!isMemoryScopeCurrent(scope)) return null;
      try {
        return await pauseConsultSession();
      } catch {
        if (isMemoryScopeCurrent(scope)) this.screen.toast("咨询状态暂未保存，请重试");
        return null;
      }
    });
  }

  pausesSettled = (): Promise<void> => this.pauses.drain();

  get safety(): CompanionSafetyAssessment | null {
    return this.notice && isMemoryScopeCurrent(this.notice.scope) ? this.notice.assessment : null;
  }

  assessSafety = (text: string): CompanionSafetyAssessment | null => classifyCompanionSafety(text, this.safety);

  /** Danger goes before everything: whatever Velmo was saying or thinking ends here. */
  presentSafety(assessment: CompanionSafetyAssessment, routeSource = "rules"): void {
    const scope = captureMemoryScope();
    if (!isMemoryScopeCurrent(scope)) return;
    this.safetyGeneration += 1;
    this.cancelTurn();
    this.screen.stopSpeaking();
    this.notice = { scope, assessment };
    this.safetyChanged.emit();
    logConsultAnalytics({ name: "companion_turn_resolved", outcome: "safety", routeSource });
    void this.pauseConsult();
  }

  dismissSafety(): void {
    if (!this.notice) return;
    this.notice = null;
    this.safetyChanged.emit();
  }
}
