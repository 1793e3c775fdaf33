import { TimeLimitError, withTimeLimit } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { failureText } from "@/core/log";
import { readableFailure } from "@/features/nights/deviceCore/contract/failures";
import type { EcgReportView } from "@/features/nights/health/ecgReport";
import type { EcgSession } from "@/features/nights/health/types";
import type { EcgBandRecord, EcgHand } from "@/platform/healthwearModule.types";
import { createWave } from "./wave";

export interface EcgState {
  /** "saving": the report is there, and is being stored. */
  readonly stage: "idle" | "starting" | "measuring" | "stopping" | "saving";
  /** The user is asked whether his reports may be kept. */
  readonly isAsking: boolean;
  readonly status: string;
  readonly hand: EcgHand;
  readonly secondsLeft: number;
  /** Null until the band has told. */
  readonly hasContact: boolean | null;
  readonly heartRate: number | null;
  readonly report: EcgReportView | null;
  /** The stored session that is shown. */
  readonly sessionId: string | null;
  readonly sessions: readonly EcgSession[];
  readonly bandRecords: readonly EcgBandRecord[];
  readonly isListing: boolean;
  /** The place of the record that comes from the band. */
  readonly fetching: number | null;
}

/** What belongs to one recording: never to the one before it. */
const NOTHING_SHOWN = { status: "", hasContact: null, heartRate: null, report: null, sessionId: null } as const;

export const IDLE: EcgState = {
  ...NOTHING_SHOWN,
  stage: "idle",
  isAsking: false,
  hand: 0,
  secondsLeft: 0,
  sessions: [],
  bandRecords: [],
  isListing: false,
  fetching: null,
};

/** What the panel shows; its wave apart. */
export function createEcgState() {
  const changes = createEmitter();
  const wave = createWave();
  let state = IDLE;
  function change(patch: Partial<EcgState>): void {
    state = { ...state, ...patch };
    changes.emit();
  }
  return {
    get: () => state,
    subscribe: changes.subscribe,
    change,
    wave,
    /** Another recording takes the place of what was shown. */
    show(samples: readonly number[], patch: Partial<EcgState>): void {
      wave.show(samples);
      change({ ...NOTHING_SHOWN, ...patch });
    },
  };
}

export type EcgStateStore = ReturnType<typeof createEcgState>;

const LONGEST_ANSWER_MS = 30_000;

/** A band that says nothing must not keep the user waiting for good. */
export async function answerOf<T>(call: Promise<T>, code: "ECG_TIMEOUT" | "ECG_STOP_TIMEOUT" | "ECG_LIST_TIMEOUT") {
  try {
    return await withTimeLimit(call, LONGEST_ANSWER_MS);
  } catch (failure) {
    throw failure instanceof TimeLimitError ? new Error(code) : failure;
  }
}

const TEXTS: readonly [code: RegExp, text: string][] = [
  [/BUSY|同步/, "数据同步中，请稍后再试"],
  [/NOT_CONNECTED/, "设备未连接"],
  [/ECG_TIMEOUT/, "启动超时，请重试"],
  [/ECG_STOP_TIMEOUT/, "停止测量超时，请确认手环仍已连接"],
  [/ECG_LIST_TIMEOUT/, "读取心电图历史超时，请重试"],
];

export const formatEcgError = (failure: unknown): string =>
  TEXTS.find(([code]) => code.test(failureText(failure)))?.[1] ?? readableFailure(failure, "操作失败");
