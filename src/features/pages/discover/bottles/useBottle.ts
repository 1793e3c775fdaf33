/*
 * Runs the bottle sheet as a small state machine: one page value says which phase shows and what
 * it carries, and the returned actions move it on. A dream goes through rewrite to a previewed
 * draft, then through confirm and send to a result; pick and answer deal with a stranger's bottle.
 * An action that waits takes a turn first and drops its page change once a later action, leaving
 * or unmounting has raised the number. Opening begins anew at the start action; closing keeps the
 * words and takes back a draft that was only previewed.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { pickBottle, rememberFished, retractBottle, throwBottle } from "@/features/mind/dreams/diary/bottles";
import type { DreamBottleRecord } from "@/features/mind/dreams/diary/types";
import { pickRandomBottle, replyToBottle, sendBottle } from "@/features/play/social/api/bottleApi";
import { earlierOf } from "@/features/play/social/api/sendOnce";
import type { SocialBottle } from "@/features/play/social/api/types";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { alert } from "@/platform/alert";
import { showToast } from "@/ui";
import { askSecondEar } from "../feed/ear";
import { holdFeed } from "../feed/feedState";
import { dreamWords, keepPoem, keepWords, letGo, write } from "./dreamWords";
import { registerThrownBottle, setBottleNudgePending } from "./echoStore";
import { isDreamHeard, maySail, mayTellStrangers } from "./toStrangers";

export type BottleStart = "home" | "write" | "pick";

export const PHASES = ["home", "write", "preview", "throwing", "picking", "result"] as const;

/** What the sheet shows. */
export interface BottlePage {
  phase: (typeof PHASES)[number];
  /** A poem that isn't thrown yet; it lies among the phone's own bottles. */
  draft?: DreamBottleRecord;
  /** The result: the user's own bottle or a stranger's, or words in its place. */
  bottle?: DreamBottleRecord;
  /**
   * Set for the user's own bottle alone; answer sends no reply while it holds.
   */
  isOwn?: boolean;
  message?: string;
}

const EMPTY_SEA = "今夜海洋静谧，还没有瓶子漂来\n明晚再来看看吧";
const NO_SEA = "zu服务暂时不可用，请稍后再试";
const REFUSED = "改诗已完成，但zu服务暂时不可用，请稍后再试投递。";
const NOT_SENT = "投递未成功，请检查网络或登录状态后再试";
const SENT_BEFORE = "上一首诗已经漂出去了\n这一首还没有投递";

/**
 * The first mood tag wins, then the mood passed in, then 平静: with no tags and a draft's mood, the
 * draft's mood stays.
 */
const toRecord = ({ id, content, createdAt, moodTags }: SocialBottle, mood = "平静"): DreamBottleRecord => ({
  ...{ id, content, thrownAt: createdAt },
  mood: moodTags[0] ?? mood,
});

async function fish(): Promise<Pick<BottlePage, "bottle" | "message">> {
  if (!isApiEnabled()) {
    const bottle = await pickBottle();
    return bottle ? { bottle } : { message: EMPTY_SEA };
  }
  const answer = await pickRandomBottle();
  if (!answer.ok) return { message: NO_SEA };
  if (!answer.data) return { message: EMPTY_SEA };
  void rememberFished(answer.data.content);
  return { bottle: toRecord(answer.data) };
}

function noteThrown({ id, content, mood }: DreamBottleRecord): void {
  void setBottleNudgePending();
  void registerThrownBottle(id, content, mood);
}

/** The poem leaves the phone's own bottles whatever comes of it; the dream itself stays until it drifts. */
async function send(draft: DreamBottleRecord): Promise<Pick<BottlePage, "bottle" | "isOwn" | "message">> {
  if (!isApiEnabled()) {
    // Without the API the draft already lies among the phone's bottles and stays there as the
    // thrown one; only the dream is let go.
    letGo(dreamWords.get());
    return { bottle: draft, isOwn: true };
  }
  await keepPoem(draft.content);
  // Taken before the wait, so letGo gets the words that belong to this poem and not what was typed
  // meanwhile.
  const words = dreamWords.get();
  const answer = await sendBottle(draft.content, draft.mood);
  void retractBottle(draft.id);
  if (!answer.ok) {
    // A failed answer may carry the bottle of an earlier try that did arrive. That one is noted as
    // thrown, while letGo is skipped because this draft has not gone out.
    const earlier = earlierOf<SocialBottle>(answer);
    if (earlier) noteThrown(toRecord(earlier));
    // A status 503 with some other error gives REFUSED; no status at all, or "invalid_body", gives
    // NOT_SENT.
    const refusal = answer.status && answer.error !== "invalid_body" ? REFUSED : NOT_SENT;
    return { message: earlier ? SENT_BEFORE : refusal };
  }
  const bottle = toRecord(answer.data, draft.mood);
  noteThrown(bottle);
  letGo(words);
  return { bottle, isOwn: true };
}

interface Options {
  visible: boolean;
  startAction: BottleStart;
  /**
   * A new value restarts the sheet even while visible stays true.
   */
  startKey: number;
  onRequireLogin: () => void;
}

export function useBottle({ visible, startAction, startKey, onRequireLogin }: Options) {
  const [page, setPage] = useState<BottlePage>({ phase: "home" });
  const [reply, setReply] = useState("");
  const [isReplying, setReplying] = useState(false);
  const turn = useRef(0);
  const isSeen = useRef(visible);
  /** The poem that went last: two presses are one bottle. */
  const thrown = useRef("");

  /** Whoever has gone elsewhere since isn't called back by a late answer. */
  function newTurn(): () => boolean {
    // If turn is 4, this makes it 5, and the returned check holds until the next call makes it 6.
    turn.current += 1;
    const mine = turn.current;
    return () => mine === turn.current;
  }

  /** Leaves the page. A poem that nobody threw doesn't drift. */
  function leave(next: BottlePage["phase"]) {
    newTurn();
    if (page.draft) void retractBottle(page.draft.id);
    setPage({ phase: next });
  }

  async function rewrite() {
    const { text, mood, poem } = dreamWords.get();
    const dream = text.trim();
    // Checked before a turn is taken, so a press that is turned down here doesn't cancel what is
    // still pending.
    if (!dream || !mayTellStrangers(dream, "dream")) return;
    const isCurrent = newTurn();
    keepWords();
    if (!(await maySail(onRequireLogin)) || !isCurrent()) return;
    setPage({ phase: "throwing" });
    // Not awaited yet, so that it runs beside the rewriting; its answer is read once the poem is
    // there.
    const secondEar = isDreamHeard(dream);
    const draft = await throwBottle({ text: dream, mood, tags: ["漂流瓶"] }, poem);
    const isUnwanted = (await secondEar) || !isCurrent();
    // The poem lies among the phone's bottles by now, so one that won't be previewed has to be
    // taken out again.
    if (isUnwanted && draft) void retractBottle(draft.id);
    if (!isCurrent()) return;
    setPage(draft && !isUnwanted ? { phase: "preview", draft } : { phase: "write" });
    if (!draft) alert("改写失败", "AI 暂时没能改写成诗，请稍后再试");
  }

  async function confirm() {
    const { draft } = page;
    if (!draft || thrown.current === draft.id) return;
    const isCurrent = newTurn();
    if (!(await maySail(onRequireLogin)) || !isCurrent()) return;
    const isHere = holdFeed();
    // Set only after maySail: any earlier, a press that ended at the login would bar this draft
    // from being thrown later. Two presses during that wait are parted by the turn instead.
    thrown.current = draft.id;
    setPage({ phase: "throwing", draft });
    const sent = await send(draft);
    if (isCurrent()) setPage({ phase: "result", ...sent });
    // A toast stands in for the result page when the sheet was closed or left during the sending.
    // If the page is still seen, it shows the message itself.
    if (sent.message && isHere() && !(isSeen.current && isCurrent())) showToast(sent.message);
  }

  async function pick() {
    const isCurrent = newTurn();
    if (!(await maySail(onRequireLogin)) || !isCurrent()) return;
    setPage({ phase: "picking" });
    const found = await fish();
    if (isCurrent()) setPage({ phase: "result", ...found });
  }

  async function answer() {
    const { bottle, isOwn } = page;
    const words = reply.trim();
    if (!bottle || isOwn || !words || isReplying || !mayTellStrangers(words, "words")) return;
    const [isCurrent, isHere] = [newTurn(), holdFeed()];
    setReplying(true);
    if (await maySail(onRequireLogin)) {
      askSecondEar(words);
      const { ok } = await replyToBottle(bottle.id, words);
      if (ok && isCurrent()) setPage({ phase: "result", message: "你的回声已漂向星海" });
      else if (!ok && isHere()) alert("发送失败", "回声没有送出，请稍后再试");
    }
    if (isCurrent()) setReplying(false);
  }

  function hideOwn() {
    const hide = () => setPage({ phase: "result", message: "已从本机隐藏；远端投递未撤回" });
    const text = "当前服务没有远端撤回接口。继续后只会在本机隐藏，已经投递到星海的瓶子仍可能被拾取。";
    alert("仅从本机撤回", text, [
      { text: "取消", style: "cancel" },
      { text: "仅本机隐藏", style: "destructive", onPress: hide },
    ]);
  }

  function back() {
    leave("home");
    setReply("");
    setReplying(false);
  }

  // As effect events, start and close read the latest page without being dependencies, so a change
  // of page doesn't restart the sheet.
  const start = useEffectEvent(() => {
    // Comes first, since it raises the turn and sets the home page: a pick started before it would
    // be cancelled.
    back();
    if (startAction === "write") setPage({ phase: "write" });
    if (startAction === "pick") void pick();
  });
  const close = useEffectEvent(() => {
    keepWords();
    // A poem that was only read doesn't drift.
    if (page.phase === "preview" && page.draft) void retractBottle(page.draft.id);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening begins anew
  useEffect(() => {
    isSeen.current = visible;
    if (visible) start();
    else close();
  }, [visible, startKey]);
  // Whoever has logged out hears of it no more.
  useEffect(
    () => () => {
      turn.current += 1;
    },
    [],
  );

  return {
    ...{ page, reply, setReply, isReplying, rewrite, confirm, pick, answer, hideOwn, back },
    goWrite() {
      // Who turns back from a poem wants another one.
      if (page.draft) write({});
      leave("write");
    },
  };
}
