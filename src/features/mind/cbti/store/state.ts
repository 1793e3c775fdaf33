import { isAccountDataResetting } from "@/core/accountReset";
import { createSerialQueue, type SerialQueue } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredFamily } from "@/core/storedFamily";
import type { StoredState } from "@/core/storedState";
import { storeChanges } from "@/core/storeRegistry";
import { type ApiUserSession, captureApiUserSession, isApiUserSessionCurrent } from "@/features/user/account/captures";
import { isSessionInChange, sessionState } from "@/features/user/account/sessionState";
import { secureStorage } from "@/platform/secureStore";
import { readCurrent, readDiaryEntry, readNightFact, readSettlement } from "../api/readRecords";
import type { CbtiPlan, CbtiState, CbtiUiMarks } from "../types";
import { diaryWithPendingEdits, restoreOutbox } from "./pendingWrites";

/** Whose programme is in memory, and the one way to change it. */
export const NO_MARKS: CbtiUiMarks = {
  inviteDismissedOn: null,
  seenSettlementDay: null,
  questionnairePromptedOn: null,
  diaryPromptedOn: null,
  introReadOn: null,
  worryTime: null,
};

export const emptyState = (): CbtiState => ({
  current: null,
  fetchedAt: null,
  confirmedDiary: [],
  diary: [],
  nightFacts: [],
  settlements: [],
  outbox: [],
  lastSettlementCheckOn: null,
  pendingExit: null,
  ui: NO_MARKS,
});

const withDiary = (state: CbtiState): CbtiState => ({ ...state, diary: diaryWithPendingEdits(state) });

function readState(stored: unknown): CbtiState | undefined {
  const record = asRecord(stored);
  if (!record) return undefined;
  const current = record.current ? readCurrent(record.current) : null;
  // Such a text is set aside as damaged, not read as a phone without a plan: the unsent nights lie in it.
  if (current === undefined) return undefined;
  const outbox = restoreOutbox(record.outbox, current?.plan);
  const unsent = new Set(outbox.map((item) => item.type === "diary" && item.nightDate));
  const earlyDiary = () => asListOf(record.diary, readDiaryEntry)?.filter(({ nightDate }) => !unsent.has(nightDate));
  const exit = asRecord(record.pendingExit);
  return withDiary({
    current,
    fetchedAt: asNumber(record.fetchedAt) ?? null,
    confirmedDiary: asListOf(record.confirmedDiary, readDiaryEntry) ?? earlyDiary() ?? [],
    diary: [],
    nightFacts: asListOf(record.nightFacts, readNightFact) ?? [],
    settlements: asListOf(record.settlements, readSettlement) ?? [],
    outbox,
    lastSettlementCheckOn: asText(record.lastSettlementCheckOn) ?? null,
    pendingExit: exit ? { planId: asText(exit.planId) ?? "", reason: asText(exit.reason) ?? "" } : null,
    ui: { ...NO_MARKS, ...asRecord(record.ui) },
  });
}

const states = createStoredFamily<CbtiState>({
  prefix: "@velmo_cbti_plan_v2:",
  follows: "owner",
  storage: secureStorage,
  empty: emptyState,
  decode: readState,
  // The diary as it is shown is made anew when it is read: after years it would double what each tap at night writes.
  encode: ({ diary: _, ...state }) => state,
});
/** The stores of this run: writes of a user who has left may still be under way. */
const opened = new Set<StoredState<CbtiState>>();

interface Owner {
  userId: string;
  generation: number;
  store: StoredState<CbtiState>;
  leave(): void;
}

const changed = createEmitter<[CbtiState]>();
let owner: Owner | null = null;
/** Raised with every change of owner: what began before it may change nothing any more. */
let epoch = 0;
let mutations: SerialQueue = createSerialQueue();
/** The programme's state while no user is in; anew with each change, so that screens look again. */
let nobodys = emptyState();
/** Surely nobody is in, and not merely nobody yet. */
let isNobodys = false;

export const subscribeCbti = changed.subscribe;
export const getCbtiStateSync = (): CbtiState => owner?.store.get() ?? nobodys;
export const getCbtiPlanSync = (): CbtiPlan | null => getCbtiStateSync().current?.plan ?? null;
/** Whether it is known whose programme this is: until then an empty state only means that nothing is known yet. */
export const isCbtiLoaded = (): boolean => owner?.store.isLoaded() ?? isNobodys;
export const getCbtiOwnerId = (): string | null => owner?.userId ?? null;
export const getCbtiEpoch = (): number => epoch;

function changeOwner(next: ApiUserSession | null, isSure = false): void {
  owner?.leave();
  epoch += 1;
  mutations = createSerialQueue();
  nobodys = emptyState();
  isNobodys = isSure;
  owner = null;
  if (next) {
    const { userId, generation } = next;
    const store = states(userId);
    opened.add(store);
    owner = { userId, generation, store, leave: store.subscribe(changed.emit) };
  }
  changed.emit(getCbtiStateSync());
  // Screens look again: from now on another store answers.
  storeChanges.emit();
}

/** Forgets whose programme it is. What he wrote stays stored under his name and waits for his return. */
export const resetCbtiMemory = (): void => changeOwner(null);

const isOwner = ({ userId, generation }: ApiUserSession) => owner?.userId === userId && owner.generation === generation;

export async function loadCbtiState(session?: ApiUserSession): Promise<CbtiState> {
  if (isAccountDataResetting()) return emptyState();
  const { generation } = sessionState;
  const user = session ?? (await captureApiUserSession().catch(() => null));
  if (!user) {
    const isSure = !isSessionInChange();
    // Somebody came in while the phone was asked who it is.
    if (isSure && sessionState.generation !== generation) return loadCbtiState();
    if (owner || isNobodys !== isSure) changeOwner(null, isSure);
    return nobodys;
  }
  if (!(await isApiUserSessionCurrent(user).catch(() => false)) || isAccountDataResetting()) return emptyState();
  if (!isOwner(user)) changeOwner(user);
  const started = epoch;
  await owner?.store.load();
  return started === epoch && !isAccountDataResetting() ? getCbtiStateSync() : emptyState();
}

type Change = (state: CbtiState) => Partial<CbtiState>;

/** Work for one user's programme: it may go on, and change something, only as long as that user is in. */
export interface CbtiOperation {
  session: ApiUserSession;
  /** To be asked after each wait. */
  isCurrent(): Promise<boolean>;
  /** Answers whether the change was written. */
  commit(change: Change): Promise<boolean>;
  /** Makes one of many changes: seen at once, and written with the next commit. */
  show(change: Change): void;
}

const VIEWED: readonly (keyof CbtiState)[] = ["outbox", "confirmedDiary", "current"];

function commitTo(store: StoredState<CbtiState>, change: Change, options?: { waits: boolean }): Promise<boolean> {
  return store.change((state) => {
    const patch = change(state);
    if (!Object.keys(patch).length) return state;
    const next = { ...state, ...patch };
    return VIEWED.some((field) => field in patch) ? withDiary(next) : next;
  }, options);
}

export async function beginCbtiOperation(session?: ApiUserSession): Promise<CbtiOperation | null> {
  if (isAccountDataResetting()) return null;
  const user = session ?? (await captureApiUserSession().catch(() => null));
  if (!user) return null;
  await loadCbtiState(user);
  const started = epoch;
  const held = owner;
  // An unreadable storage is not an empty one: whatever it holds must not be written over.
  if (!held?.store.isLoaded() || !isOwner(user)) return null;
  const isHeld = () => started === epoch && !isAccountDataResetting();
  const isCurrent = async () => isHeld() && (await isApiUserSessionCurrent(user).catch(() => false)) && isHeld();
  if (!(await isCurrent())) return null;
  return {
    session: user,
    isCurrent,
    commit: async (change) => isHeld() && commitTo(held.store, change),
    show(change) {
      if (isHeld()) void commitTo(held.store, change, { waits: true });
    },
  };
}

/** Runs after every earlier change of this user's programme has ended. */
export const serializeMutation = <T>(step: () => Promise<T>): Promise<T> => mutations.run(step);

/** Keeps marks of what the user has seen; answers whether they are kept. */
export async function updateCbtiUi(patch: Partial<CbtiUiMarks>): Promise<boolean> {
  if (!owner || isAccountDataResetting()) return false;
  return commitTo(owner.store, ({ ui }) => ({ ui: { ...ui, ...patch } }));
}

/** Resolves when everything written so far has landed. */
export async function drainCbtiPersistence(): Promise<void> {
  await Promise.all([...opened].map((store) => store.drain()));
}
