import type { ConsultAnswer, ConsultPhase, ConsultSession } from "../consultTypes";
import type { ConsultSummaryPreview, ConsultTurnPayload } from "../payload/payloadTypes";

export interface ConsultTurnInput {
  userMessage: string;
  /** The option that was tapped on the card of the open question. */
  consultAnswer?: ConsultAnswer;
  /** Sums the case up, or ends it. */
  control?: "summarize" | "finish";
  newCase?: boolean;
  /** He only told what troubles him: without a network no case is opened. */
  isUnasked?: boolean;
  /** False when other things were talked of since the case's question. */
  isJustAsked?: boolean;
  /** Which case the caller has seen and means. */
  semanticCase?: { relation: "continue" | "new_case"; revision: number; sessionId?: string };
  /** False once the caller wants no reply any more. */
  isCurrent?: () => boolean;
}

export interface ConsultTurnResult {
  replyText: string;
  consultPayload: ConsultTurnPayload;
  /** The case as stored after the turn; as it was before where nothing was stored. */
  session: ConsultSession;
  sessionClosed: boolean;
  /** Only when this turn saved a summary. */
  summaryPreview?: ConsultSummaryPreview;
  usedFallback: boolean;
  /** No case was opened, and the reply is for nobody. */
  isUnopened?: true;
}

/** A turn whose case is found, before a reply is asked for. */
export interface OpenedTurn {
  readonly input: ConsultTurnInput;
  readonly scope: number;
  readonly revision: number;
  /** The case as it stood before the turn. */
  readonly base: ConsultSession | null;
  /** The same with what the user's words settled already, or the new case. */
  readonly working: ConsultSession;
  readonly opensCase: boolean;
  /** The case was paused, and the user wants it summed up or ended. */
  readonly resumesPaused: boolean;
  /** The user's words are in the case, or don't belong there. Otherwise the reply tells. */
  readonly isSettled: boolean;
  /** Enough was asked: the reply must sum up. */
  readonly isAtLimit: boolean;
  readonly outputPhase: ConsultPhase;
  /** The caller, the account and what Velmo may remember are still the same. */
  isWanted(): boolean;
  /** The stored cases are the same, too, apart from `ownWrites` of this turn. */
  isCurrent(ownWrites?: number): boolean;
}
