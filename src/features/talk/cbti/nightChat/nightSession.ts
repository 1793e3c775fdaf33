import { createEmitter } from "@/core/emitter";
import { clockText, MINUTE_MS } from "@/core/time";
import { callAI } from "@/features/mind/ai/callAI";
import { fetchCbtiNightEvents, fetchCbtiNightStatus } from "@/features/mind/cbti/api/cbtiClient";
import { lastStepOnItsWay } from "@/features/mind/cbti/store/nightSteps";
import { recordCbtiNightEvent } from "@/features/mind/cbti/store/outbox";
import { getCbtiPlanScopeKey } from "@/features/mind/cbti/store/planStore";
import { addWorry } from "@/features/mind/cbti/store/worries";
import type { CbtiNightEvent, CbtiNightEventKind } from "@/features/mind/cbti/types";
import { getPlanMode } from "@/features/mind/cbti/usePlanMode";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getSleepNightDate } from "@/features/nights/sleep/nightDate";
import { currentDanger } from "@/features/talk/chat/routing/alarmCard";
import { assessDanger } from "@/features/talk/chat/routing/assessDanger";
import { wasAlarmedLately } from "@/features/talk/chat/routing/howThingsStand";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { stayWithWords } from "@/features/talk/chat/text/afterAlarm";
import { showToast } from "@/ui/Toast";
import { NIGHT_COPY } from "./copy";
import { buttonReply, NIGHT_CHAT_TIMEOUT_MS, openingReply, respondNightChat } from "./engine";
import type { BedsideFacts, NightChatAction, NightChatModel, NightChatReply } from "./types";

/** So long after its end a conversation is not begun anew. */
const REOPEN_MS = 30 * MINUTE_MS;
const HISTORY = 6;
/** What the buttons tell of the night. */
const EVENTS: { [A in NightChatAction]?: CbtiNightEventKind } = { got_up: "leave_bed", back_to_bed: "return_bed" };

let lastClosing: { scopeKey: string | null; at: number } | null = null;

export interface NightLine {
  id: number;
  role: "user" | "ai";
  text: string;
  actions: readonly NightChatAction[];
  isAlarm: boolean;
}

interface NightChatView {
  lines: readonly NightLine[];
  isAnswering: boolean;
  /** Nothing but help from here on. */
  isCrisis: boolean;
}

export interface NightChatHost {
  /** To keep what was said: the user's words, if it was no button, Velmo's, and when the user wrote. */
  onPersist: (userText: string | null, reply: string, userTime?: string, isAlarm?: boolean) => void;
  /** Danger was heard late in what the user wrote then: what Velmo answered goes, and no model reads the words. */
  onTakeBack: (userTime: string) => void;
  onOpenBreathing: () => void;
  onCrisis: () => void;
  /**
   * Carries out a request to the app itself, and always answers what came of it. Null for what is to be talked about. What
   * mustn't be done for somebody in danger waits for `hearsDanger`.
   */
  carriesOut: (text: string, hearsDanger: () => Promise<boolean>) => Promise<string> | null;
}

const askVelmo: NightChatModel = async ({ system, message, history }) => {
  const options = { temperature: 0.6, maxTokens: 160, fallback: "", timeoutMs: NIGHT_CHAT_TIMEOUT_MS };
  const reply = await callAI(message, options, system, history);
  return reply.isFallback || !reply.text ? null : reply.text;
};

async function readLeaveTime(nightDate: string): Promise<string | null> {
  const answer = await fetchCbtiNightEvents(nightDate);
  if (!answer.ok) return null;
  const up = answer.data.events.findLast(({ kind, source }) => kind === "leave_bed" && source === "device");
  const at = Date.parse(up?.occurredAt ?? "");
  return Number.isNaN(at) ? null : clockText(at);
}

/** One conversation with somebody who lies awake. It belongs to one night, one user and one plan. */
export function beginNightChat(host: NightChatHost) {
  const scopeKey = getCbtiPlanScopeKey();
  const account = captureMemoryScope();
  const nightDate = getSleepNightDate();
  const changes = createEmitter();
  let isOpen = true;
  let view: NightChatView = { lines: [], isAnswering: false, isCrisis: false };
  let closed = lastClosing !== null && lastClosing.scopeKey === scopeKey && Date.now() - lastClosing.at < REOPEN_MS;
  let online = true;
  let bed: BedsideFacts = { hasBedsideDevice: false, deviceState: "unknown", leaveBedHm: null };
  let answered = 0;
  let lastTyped: string | null = null;
  let lineCount = 0;
  let isNoting = false;

  /** The help for somebody in danger stays, though his plan ends with it. */
  const isHis = () =>
    view.isCrisis ? isMemoryScopeCurrent(account) : scopeKey !== null && scopeKey === getCbtiPlanScopeKey();
  const isCurrent = () => isOpen && isHis();

  function show(change: Partial<NightChatView>): void {
    view = { ...view, ...change };
    changes.emit();
  }
  function line(role: NightLine["role"], text: string, actions: NightLine["actions"] = [], isAlarm = false): NightLine {
    lineCount += 1;
    return { id: lineCount, role, text, actions, isAlarm };
  }
  function record(
    kind: CbtiNightEventKind,
    payload: CbtiNightEvent["payload"],
    source: CbtiNightEvent["source"],
  ): void {
    if (!view.isCrisis) void recordCbtiNightEvent(kind, nightDate, payload, source, Date.now(), scopeKey);
  }
  const log = ({ layer, intent, fallback, fallbackReason }: NightChatReply) =>
    record("night_chat", { turn: answered, layer, intent, fallback, fallbackReason, online }, "app");

  async function readNight(): Promise<boolean> {
    const step = lastStepOnItsWay(nightDate);
    const answer = await fetchCbtiNightStatus();
    const status = answer.ok ? answer.data.status : null;
    const deviceState = status?.state ?? "unknown";
    const hasBedsideDevice = status?.source?.fresh === true && status.source.tier !== "pillow";
    const isUp = hasBedsideDevice && deviceState === "out_of_bed";
    const leaveBedHm = isUp && isCurrent() ? await readLeaveTime(nightDate) : null;
    online = answer.ok;
    const saidUp = step ? step === "leave_bed" : status?.userOutByButton;
    bed = { hasBedsideDevice, deviceState, leaveBedHm, saidUp };
    return online;
  }

  function takeBack(said: NightLine & { at: string }): void {
    const at = view.lines.findIndex(({ id }) => id === said.id);
    const lines = view.lines.filter(({ role }, index) => role === "user" || index !== at + 1);
    show({ lines: lines.map((other) => (other.id === said.id ? { ...other, isAlarm: true } : other)) });
    host.onTakeBack(said.at);
  }

  function answer(reply: NightChatReply, said?: NightLine & { at: string }): void {
    log(reply);
    const { text, actions, closes, crisis, answers } = reply;
    // What was asked about and meant no danger belongs to the talk, with its answer.
    const isAlarm = reply.isAlarm === true && answers === undefined;
    const lines = view.lines.map((other) =>
      other.id === said?.id || (answers && other.text === answers) ? { ...other, isAlarm } : other,
    );
    show({
      lines: [...lines, line("ai", text, actions, isAlarm)],
      isAnswering: view.isAnswering && !said,
      isCrisis: view.isCrisis || crisis === true,
    });
    host.onPersist(said?.text ?? null, text, said?.at, isAlarm);
    if (answers) lastTyped = answers;
    if (closes) closed = true;
    if (closes && !crisis) lastClosing = { scopeKey, at: Date.now() };
    if (crisis) host.onCrisis();
  }

  async function open(): Promise<void> {
    if (!isCurrent()) return;
    record("app_foreground", { surface: "night_chat" }, "app");
    if (wasAlarmedLately()) return show({ lines: [line("ai", stayWithWords())] });
    if (closed) return show({ lines: [line("ai", NIGHT_COPY.reopenAfterClosing)] });
    await readNight();
    // Who has written meanwhile is past the greeting.
    if (!isCurrent() || view.lines.length) return;
    const opening = openingReply(bed);
    log(opening);
    show({ lines: [line("ai", opening.text, opening.actions)] });
  }

  async function reply(text: string): Promise<void> {
    const said = { ...line("user", text), at: new Date().toISOString() };
    const { planWeek, track, wakeAnchor, status } = getPlanMode();
    const history = view.lines
      .filter(({ isAlarm }) => !isAlarm)
      .slice(-HISTORY)
      .map(({ role, text: content }) => ({
        role: role === "user" ? ("user" as const) : ("assistant" as const),
        content,
      }));
    const context = {
      ...{ ...bed, planWeek, wakeAnchor, online, closed, userMessageCount: answered },
      track: status === "baseline" ? null : track,
    };
    lastTyped = text;
    show({ lines: [...view.lines, said], isAnswering: true });
    const onLate = () => isHis() && takeBack(said);
    const options = { model: askVelmo, history, isOnlineAgain: readNight, onLate };
    const words = await respondNightChat(text, context, options);
    // Danger that was told meanwhile has its answer already. What the morning interrupts is kept all the same.
    if (!isHis() || lastTyped !== text) return;
    if (currentDanger() && !words.isAlarm) return show({ isAnswering: false });
    answered += 1;
    answer(words, said);
  }

  /** Null for words that aren't for the app itself. */
  function carryOut(text: string): Promise<void> | null {
    const said = { ...line("user", text), at: new Date().toISOString() };
    const stop = () => isHis() && takeBack(said);
    let ear: Promise<boolean> | undefined;
    const hearsDanger = () => {
      ear ??= hearWithSecondEar(text, "words", stop);
      return ear;
    };
    const outcome = host.carriesOut(text, hearsDanger);
    if (!outcome) return null;
    void hearsDanger().then((isHeard) => isHeard && stop());
    return tell(said, outcome);
  }

  async function tell(said: NightLine & { at: string }, outcome: Promise<string>): Promise<void> {
    show({ lines: [...view.lines, said], isAnswering: true });
    const words = await outcome;
    if (!isHis()) return;
    // Danger that was told meanwhile has its answer already.
    if (currentDanger()) return show({ isAnswering: false });
    show({ lines: [...view.lines, line("ai", words)], isAnswering: false });
    host.onPersist(said.text, words, said.at);
  }

  async function press(action: NightChatAction): Promise<void> {
    if (!isCurrent() || isNoting) return;
    if (action === "breathing") host.onOpenBreathing();
    const event = EVENTS[action];
    if (event) record(event, { via: "night_chat" }, "button");
    if (action === "note_worry" && lastTyped) {
      isNoting = true;
      const note = await addWorry(lastTyped, nightDate).catch(() => null);
      isNoting = false;
      if (!isCurrent()) return;
      if (!note) return showToast("没有记下来，请再试一次");
    }
    answer(buttonReply(action));
  }

  return {
    subscribe: changes.subscribe,
    getView: () => view,
    isCurrent,
    open,
    /** Answers whether the text was taken: one after another, but nobody in danger waits. */
    send(typed: string): boolean {
      const text = typed.trim();
      const isDanger = assessDanger(text) !== null;
      if (!text || (view.isAnswering && !isDanger) || view.isCrisis || !isCurrent()) return false;
      void ((!isDanger && !currentDanger() && carryOut(text)) || reply(text));
      return true;
    },
    press,
    close() {
      isOpen = false;
    },
  };
}
