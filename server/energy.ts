/*
 * Keeps each user's energy account, his ledger, his task counts for the day and the marks of what
 * was already paid. A handler reads the account, has the shared rules work out the new one, and
 * gives it to moveEnergy, which stores it and notes the movement. Days follow the server's clock,
 * so moving that clock opens a new day. Repeats are stopped in two ways: by claim marks for
 * bonuses and payments, and by stored answers in once.
 */
import { energyDay } from "@/core/days";
import { getDefaultDailyTasks } from "@/features/user/energy/defaultTasks";
import { credit, debit, defaultEnergyAccount, openDay } from "@/features/user/energy/energyRules";
import type { EnergyAccount } from "@/features/user/energy/types";
import { serverNow } from "./clock";
import { type Answer, type Call, refuse, route, textOf } from "./http";
import type { Store } from "./store";

interface LedgerEntry {
  id: string;
  type: string;
  amount: number;
  description: string;
  createdAt: string;
}

/** What the community pays beside the phone's own list. */
const SOCIAL_TASKS = ["send_bottle", "pick_bottle", "reply_bottle", "post_feed", "like_feed"].map((id) => ({
  id,
  name: "社区互动",
  reward: 3,
  dailyLimit: 3,
}));
const TASKS = [...getDefaultDailyTasks(), ...SOCIAL_TASKS];
/** A task that is claimed as a bonus, but asked about like a task. */
const EVIDENCE_CHAIN = "evidence_chain";

const today = (store: Store) => energyDay(serverNow(store));
/**
 * A new day makes a new key, so the day's counts and earnings start from nothing without a reset.
 */
const dayKey = (store: Store, user: string) => `${user}:${today(store)}`;

/**
 * dailyEarned comes from the day's own record and replaces the one stored in the account, which
 * may be from an earlier day.
 */
export const readEnergy = (store: Store, user: string): EnergyAccount => ({
  ...(store.get<EnergyAccount>("energy", user) ?? defaultEnergyAccount),
  dailyEarned: store.get("earned", dayKey(store, user)) ?? 0,
});

/**
 * The caller passes the account as it is after the movement, since the balance isn't worked out
 * here. An entry of type "earn" also raises the day's earnings; a "spend" leaves them alone.
 */
export function moveEnergy(
  store: Store,
  user: string,
  account: EnergyAccount,
  entry: Omit<LedgerEntry, "id" | "createdAt">,
): EnergyAccount {
  store.set("energy", user, account);
  if (entry.type === "earn") store.set("earned", dayKey(store, user), account.dailyEarned + entry.amount);
  const ledger = store.get<LedgerEntry[]>("ledger", user) ?? [];
  const noted = { id: crypto.randomUUID(), createdAt: new Date(serverNow(store)).toISOString(), ...entry };
  // Newest first, and the oldest entry falls out beyond 500. The transactions route relies on this
  // order.
  store.set("ledger", user, [noted, ...ledger].slice(0, 500));
  return readEnergy(store, user);
}

export const userOf = ({ subject }: Call): string => subject?.sub ?? "";

/**
 * What was done under a key isn't done again, whether the phone or its network repeats the call: it hears the same
 * answer, with the account as it is now.
 */
export const once =
  (handle: (call: Call) => Answer) =>
  (call: Call): Answer => {
    const { store, path, headers } = call;
    const sent = headers["idempotency-key"];
    // Without the header a call is done each time it comes.
    if (!sent) return handle(call);
    // User and path are part of the key, so the same header value from another user or for another
    // task is a new call.
    const key = `${userOf(call)}:${path}:${sent}`;
    const known = store.get<{ status?: number; json: object }>("answered", key);
    if (!known) {
      const answer = handle(call);
      // A refusal isn't kept, so the same key can still succeed later.
      if (answer && (answer.status ?? 200) < 400) store.set("answered", key, answer);
      return answer;
    }
    // An answer that had no account gets none now: spreading false adds nothing.
    const account = "account" in known.json && { account: readEnergy(store, userOf(call)) };
    return { ...known, json: { ...known.json, ...account } };
  };
/**
 * Anything but a positive, finite number counts as 0, the text "5" too.
 */
const amountOf = (value: unknown) => (typeof value === "number" && value > 0 && Number.isFinite(value) ? value : 0);

/** Claims and payments are booked once for each key; a repeated request only hears how things stand. */
function claim(call: Call) {
  const { store, body } = call;
  const user = userOf(call);
  const key = `${user}:${textOf(body.claimType)}:${textOf(body.sourceId)}`;
  // A first claim of 5 earns 5. The same type and source again makes the amount 0, so nothing
  // moves and the answer says earned 0. An unusable amount leaves no mark, and the source can
  // still be claimed.
  const amount = store.get("claim", key) ? 0 : amountOf(body.amount);
  if (amount) {
    store.set("claim", key, true);
    const entry = { type: "earn", amount, description: textOf(body.description) };
    moveEnergy(store, user, credit(readEnergy(store, user), amount), entry);
  }
  return { json: { earned: amount, account: readEnergy(store, user) } };
}

function spend(call: Call) {
  const { store, body } = call;
  const user = userOf(call);
  const key = `${user}:spend:${textOf(body.sourceId)}`;
  // A source that is already paid skips the debit and still hears success.
  if (!store.get("claim", key)) {
    const amount = amountOf(body.amount);
    const rest = amount ? debit(readEnergy(store, user), amount) : undefined;
    // No mark is set on failure, so the same source can be paid once the account allows it.
    if (!rest) return { json: { success: false, account: readEnergy(store, user) } };
    store.set("claim", key, true);
    moveEnergy(store, user, rest, { type: "spend", amount, description: textOf(body.description) });
  }
  return { json: { success: true, account: readEnergy(store, user) } };
}

type DayCounts = Record<string, number>;

function listTasks(call: Call) {
  const { store } = call;
  const counts = store.get<DayCounts>("tasks", dayKey(store, userOf(call))) ?? {};
  const tasks = TASKS.map(({ id, reward, dailyLimit }) => {
    const completedCount = counts[id] ?? 0;
    return { id, reward, dailyLimit, completedCount, isCompleted: completedCount >= dailyLimit };
  });
  return { json: { tasks } };
}

function completeTask(call: Call) {
  const { store, params } = call;
  const user = userOf(call);
  const task = TASKS.find(({ id }) => id === params[0]);
  if (!task) return refuse(404, "task_not_found");
  const counts = store.get<DayCounts>("tasks", dayKey(store, user)) ?? {};
  const done = counts[task.id] ?? 0;
  // With a limit of 3 the counts 0, 1 and 2 pay, and the fourth call of the day earns nothing.
  // That is an ordinary answer, not a refusal, so once keeps it for its key.
  if (done >= task.dailyLimit) return { json: { success: false, earned: 0, account: readEnergy(store, user) } };
  store.set("tasks", dayKey(store, user), { ...counts, [task.id]: done + 1 });
  const entry = { type: "earn", amount: task.reward, description: `完成任务：${task.name}` };
  const account = moveEnergy(store, user, credit(readEnergy(store, user), task.reward), entry);
  return { json: { success: true, earned: task.reward, account } };
}

function checkIn(call: Call) {
  const { store } = call;
  const user = userOf(call);
  const date = today(store);
  // Gives nothing when there is no new day to open, and then the account isn't written.
  const opened = openDay(readEnergy(store, user), date, date);
  if (!opened) return { json: { isNewDay: false, streakBonus: 0, account: readEnergy(store, user) } };
  const { account, streakBonus } = opened;
  const description = `连续打卡${account.streakDays}天奖励`;
  // Without a bonus the opened account must still be saved, or the next check-in would open the
  // same day again; the ledger gets no entry.
  if (streakBonus) moveEnergy(store, user, account, { type: "earn", amount: streakBonus, description });
  else store.set("energy", user, account);
  return { json: { isNewDay: true, streakBonus, account: readEnergy(store, user) } };
}

/** Energy is for users here: guests earn on their phone. */
export const energyRoutes = [
  route("GET", "/energy/account", "user", (call) => ({ json: readEnergy(call.store, userOf(call)) })),
  route("GET", "/energy/tasks", "user", listTasks),
  route("GET", "/energy/transactions", "user", (call) => {
    // A limit that is missing, 0 or not a number becomes 50.
    const limit = Number(call.query.get("limit")) || 50;
    return { json: { transactions: (call.store.get<LedgerEntry[]>("ledger", userOf(call)) ?? []).slice(0, limit) } };
  }),
  route("POST", "/energy/claim", "user", claim),
  route("POST", "/energy/spend", "user", spend),
  route("POST", "/energy/check-in", "user", checkIn),
  route("POST", "/energy/tasks/validate", "user", ({ body }) => {
    const isKnown = body.taskId === EVIDENCE_CHAIN || TASKS.some(({ id }) => id === body.taskId);
    // Approval needs a known task and some evidence. It neither pays nor counts the task.
    const approved = isKnown && Boolean(body.evidenceSummary);
    return { json: approved ? { approved } : { approved, reason: "没有找到这次任务的记录" } };
  }),
  route("POST", "/energy/tasks/([a-z_0-9]+)/complete", "user", once(completeTask)),
];
