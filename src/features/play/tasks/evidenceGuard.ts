/*
 * Decides whether evidence and claims are believable, and keeps a trust score that lowers rewards
 * after suspicious ones. Evidence is judged against the stored state of the task day, which holds
 * the recent submissions, the last sound position and a possible block. A claim looks at the same
 * block and then asks the server, if there is one. Points lost in either way return when the task
 * day turns, because the state is then replaced as a whole.
 */
import { withTimeLimit } from "@/core/async";
import { taskDay } from "@/core/days";
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { MINUTE_MS } from "@/core/time";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { apiValidateTaskClaim } from "@/features/user/energy/energyClient";
import { kv } from "@/platform/kv";
import type { TaskEvidence } from "./types";

const FULL_TRUST = 100;
const LEAST_TRUST = 20;
const DUPLICATE_MS = 30_000;
const RATE_MS = MINUTE_MS;
/**
 * Eight within a minute are accepted; the ninth starts the block.
 */
const MOST_IN_RATE = 8;
const BLOCK_MS = 5 * MINUTE_MS;
const LONGEST_STEP_SECONDS = 120;
const PENALTY = { tooMany: 20, wentBack: 15, jumped: 10, refused: 5 };
/** The user waits for his reward meanwhile. */
const SERVER_MS = 6000;

interface Submission {
  taskId: string;
  evidenceKey: string;
  ts: number;
}

interface EvidenceGuardState {
  date: string;
  trustScore: number;
  blockedUntil: number | null;
  /** Newest first. */
  submissions: readonly Submission[];
  /**
   * The furthest sound position accepted today; refused reports don't move it.
   */
  lastSoundSeconds: number;
}

export interface GuardAnswer {
  ok: boolean;
  /** Why, for the user; a duplicate is refused without a word. */
  reason?: string;
  penaltyMultiplier: number;
}

const freshState = (): EvidenceGuardState => ({
  date: taskDay(),
  trustScore: FULL_TRUST,
  blockedUntil: null,
  submissions: [],
  lastSoundSeconds: 0,
});

/**
 * Gives undefined unless all three fields can be read, so a half-readable entry never becomes a
 * submission.
 */
function readSubmission(value: unknown): Submission | undefined {
  const { taskId, evidenceKey, ts } = asRecord(value) ?? {};
  const [id, key, at] = [asText(taskId), asText(evidenceKey), asNumber(ts)];
  return id !== undefined && key !== undefined && at !== undefined
    ? { taskId: id, evidenceKey: key, ts: at }
    : undefined;
}

const guard = createStoredState<EvidenceGuardState>({
  key: "@sleep_app/task_evidence_guard_v1",
  storage: kv,
  follows: "account",
  empty: freshState,
  showsEarly: true,
  // Fields that can't be read fall back one by one, and the score is held between 20 and 100, so a
  // damaged entry doesn't cost the rest of the state.
  decode(stored) {
    const state = asRecord(stored);
    if (!state) return undefined;
    return {
      date: asText(state.date) ?? "",
      trustScore: Math.min(FULL_TRUST, Math.max(LEAST_TRUST, asNumber(state.trustScore) ?? FULL_TRUST)),
      blockedUntil: asNumber(state.blockedUntil) ?? null,
      submissions: asListOf(state.submissions, readSubmission) ?? [],
      lastSoundSeconds: asNumber(state.lastSoundSeconds) ?? 0,
    };
  },
});

/** Every day starts with full trust. */
const todays = (state: EvidenceGuardState) => (state.date === taskDay() ? state : freshState());
const distrust = (state: EvidenceGuardState, points: number): EvidenceGuardState => ({
  ...state,
  trustScore: Math.max(LEAST_TRUST, state.trustScore - points),
});
/**
 * At the very millisecond of blockedUntil the block is over.
 */
const isBlocked = ({ blockedUntil }: EvidenceGuardState) => blockedUntil !== null && Date.now() < blockedUntil;

/**
 * Full rewards down to 50 points, three quarters from 49 to 30, half below that. The floor of 20
 * means it never falls to nothing.
 */
const multiplierOf = ({ trustScore }: EvidenceGuardState) => (trustScore >= 50 ? 1 : trustScore >= 30 ? 0.75 : 0.5);

async function today(): Promise<EvidenceGuardState> {
  await guard.load();
  return todays(guard.get());
}

export const getTrustPenaltyMultiplier = async (): Promise<number> => multiplierOf(await today());

/**
 * Two submissions with the same key count as the same proof. Sound goes by whole minutes: 600 and
 * 615 seconds both give sound_listen:sound_play:10, while 660 gives 11.
 */
function keyOf(taskId: string, evidence: TaskEvidence): string {
  const detail =
    evidence.type === "meditation"
      ? [evidence.mode ?? "any"]
      : evidence.type === "dream_saved"
        ? [evidence.entryId ?? "unknown"]
        : evidence.type === "sound_play"
          ? [Math.floor(evidence.seconds / 60)]
          : [];
  return [taskId, evidence.type, ...detail].join(":");
}

type Verdict = [next: EvidenceGuardState, isAccepted: boolean, reason?: string];

/**
 * The order matters: a block or a duplicate returns the state untouched, before any sound rule can
 * take points. It saves nothing itself; the caller stores the state it gets back.
 */
function judge(state: EvidenceGuardState, taskId: string, evidence: TaskEvidence): Verdict {
  const now = Date.now();
  if (isBlocked(state)) return [state, false, "操作过于频繁，请稍后再试"];
  const evidenceKey = keyOf(taskId, evidence);
  if (state.submissions.some((known) => known.evidenceKey === evidenceKey && now - known.ts < DUPLICATE_MS)) {
    return [state, false];
  }
  let { lastSoundSeconds } = state;
  if (evidence.type === "sound_play") {
    const step = evidence.seconds - lastSoundSeconds;
    if (step < 0) return [distrust(state, PENALTY.wentBack), false, "播放时长校验异常"];
    // The first report of a day has no earlier position to be measured against, so it may start at
    // 600 seconds.
    if (lastSoundSeconds > 0 && step > LONGEST_STEP_SECONDS) {
      return [distrust(state, PENALTY.jumped), false, "播放进度异常，请正常收听"];
    }
    lastSoundSeconds = evidence.seconds;
  }
  // Entries older than a minute are dropped here, which also keeps the list short. Dropping them
  // loses no duplicates, as those reach back only 30 seconds.
  const recent = state.submissions.filter(({ ts }) => now - ts < RATE_MS);
  const next = { ...state, lastSoundSeconds, submissions: [{ taskId, evidenceKey, ts: now }, ...recent] };
  if (next.submissions.length <= MOST_IN_RATE) return [next, true];
  const blocked = { ...distrust(next, PENALTY.tooMany), blockedUntil: now + BLOCK_MS };
  return [blocked, false, "提交过于频繁，已暂时限制"];
}

export async function validateEvidenceSubmission(taskId: string, evidence: TaskEvidence): Promise<GuardAnswer> {
  await guard.load();
  // No await may come between this line and the change below. The change stores next without
  // looking at the current state, so another submission accepted in between would be lost.
  const [next, ok, reason] = judge(todays(guard.get()), taskId, evidence);
  // The new trust counts at once, so that it judges the next submission; nobody need wait for the phone's storage.
  void guard.change(() => next);
  return { ok, ...(reason && { reason }), penaltyMultiplier: ok || reason ? multiplierOf(next) : 1 };
}

/** A server that doesn't answer holds up no reward. */
export async function validateTaskClaim(taskId: string, evidenceSummary?: string): Promise<GuardAnswer> {
  const state = await today();
  const penaltyMultiplier = multiplierOf(state);
  if (isBlocked(state)) return { ok: false, reason: "账户校验限制中，请稍后再领取", penaltyMultiplier };
  // A timeout or a failed call becomes null, which is treated like having no server: the claim
  // goes through.
  const verdict = isApiEnabled()
    ? await withTimeLimit(apiValidateTaskClaim(taskId, evidenceSummary), SERVER_MS).catch(() => null)
    : null;
  if (!verdict || verdict.approved === true) return { ok: true, penaltyMultiplier };
  // Works on the current state rather than the one read above, since submissions may have arrived
  // or the task day turned while the server was thinking.
  await guard.change((current) => distrust(todays(current), PENALTY.refused));
  return { ok: false, reason: verdict.reason || "服务端校验未通过", penaltyMultiplier };
}
