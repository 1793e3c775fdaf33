import { createSerialQueue } from "@/core/async";
import { subscribeAlarms } from "@/core/quiet";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import type { ChatStyle } from "@/features/mind/velmo/persona/chatStyleTypes";
import type { LastAnswer } from "@/features/talk/agent/agentTypes";
import { logConsultAnalytics } from "@/features/talk/consult/analytics";
import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import { pauseConsultSession, subscribeForgottenCases } from "@/features/talk/consult/sessionStore";
import { subscribeChatSaves } from "../model/chatStore";
import { loadLastResolvedAutoStyle, subscribeCompanionChatStyleChange } from "../routing/styleModeStore";
import { addReply } from "./replies";
import type { ChatScreen } from "./turnTypes";

const FORGOTTEN = "你改了我记着的事，之前说的我就不再用了。刚才的咨询也停在这儿，想接着聊，从头说一句就行。";

/** What lasts from one message to the next: who is being answered, in which style, and whether danger was heard. */
export class ChatSession {
  lastStyle: ChatStyle | null = null;
  /** The user chose another style since the last reply. */
  styleSwitched = false;
  /** What a tool showed or did last, when, and in whose account. */
  lastAnswer: (LastAnswer & { at: number; scope: number }) | null = null;
  /** Raised by every alarm, so that waiting drafts know of it. */
  safetyGeneration = 0;
  /** Messages are heard one after another: what the ears know of the last one is asked for until it is read. */
  readonly hearings = createSerialQueue();
  private turn: AbortController | null = null;
  private isUnsaved = false;
  /** The consultation is over, which Velmo says as soon as it has said what it was about to. */
  private hasForgotten = false;
  private readonly pauses = createSerialQueue();

  constructor(readonly screen: ChatScreen) {}

  /** Follows the chosen style, stops for danger, and tells of a full phone, until the returned function is called. */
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
    const endAlarms = subscribeAlarms((routeSource) => this.stopForDanger(routeSource));
    const endCases = subscribeForgottenCases(() => {
      this.hasForgotten = true;
      if (!this.isBusy) this.tellForgotten();
    });
    const endSaves = subscribeChatSaves((isStored) => this.tellIfUnsaved(isStored));
    return () => {
      unsubscribe();
      endAlarms();
      endCases();
      endSaves();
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
    this.tellForgotten();
  }

  cancelTurn(): void {
    if (!this.turn) return;
    this.turn.abort();
    this.turn = null;
    this.screen.setTyping(false);
  }

  /** Sets the consultation aside, one pause after another; the next message waits for them. */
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

  private tellForgotten(): void {
    if (this.hasForgotten) addReply(this, { text: FORGOTTEN, memoryControl: true }, false);
    this.hasForgotten = false;
  }

  /** Tells of a full phone once, and again only after it could write in between. */
  private tellIfUnsaved(isStored: boolean): void {
    if (!isStored && !this.isUnsaved) this.screen.toast("对话暂时没能存进手机，请检查存储空间");
    this.isUnsaved = !isStored;
  }

  /** Danger goes before everything: whatever Velmo was saying or thinking ends here. */
  private stopForDanger(routeSource: string): void {
    this.safetyGeneration += 1;
    // "The third one", said to the card, picks no sound.
    this.lastAnswer = null;
    this.cancelTurn();
    this.screen.stopSpeaking();
    logConsultAnalytics({ name: "companion_turn_resolved", outcome: "safety", routeSource });
    void this.pauseConsult();
  }
}
