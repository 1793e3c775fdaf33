/*
 * Finds out which rewards were really paid when the answer to a claim got lost or another phone
 * claimed. Tasks with a proof marked askedOn are the open doubts; the server's counts or the local
 * bookings answer them, and settlePaid applies each answer to the runtime. Claims run this before
 * asking for a reward and again after a failed try.
 */
import { energyDay } from "@/core/days";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import {
  fetchEnergyAccount,
  fetchEnergyTasks,
  fetchEnergyTransactions,
  shouldUseServerLedger,
} from "@/features/user/energy/energyClient";
import { getEnergyTransactions } from "@/features/user/energy/energyStore";
import type { EnergyTransaction } from "@/features/user/energy/types";
import { claimsOn, entryOf, type Payments, settlePaid } from "./runtimeRules";
import { changeRuntime, findDailyTask, sameAccount, todaysRuntime } from "./taskRuntime";
import { HOME_TASK_IDS, type HomeTaskId, isHomeTaskId } from "./types";

type Doubt = { id: HomeTaskId; day: string };

async function doubts(): Promise<Doubt[]> {
  const state = await todaysRuntime();
  return HOME_TASK_IDS.flatMap((id) => {
    // The first waiting proof that was asked for gives the day to look up; tasks without one are
    // left out.
    const day = entryOf(state, id).waiting.find(({ askedOn }) => askedOn)?.askedOn;
    return day ? [{ id, day }] : [];
  });
}

/**
 * Bookings are sorted by energyDay because askedOn is written from it, too.
 */
const dayOf = ({ timestamp }: EnergyTransaction) => energyDay(Date.parse(timestamp));

/** What the list of bookings tells of that day; they name the task. */
function bookedOn(entries: readonly EnergyTransaction[], { id, day }: Doubt): Payments {
  const name = findDailyTask(id)?.name ?? id;
  const paid = entries.filter((entry) => dayOf(entry) === day && entry.description.includes(name)).length;
  return { id, day, paid };
}

/**
 * The task list knows only today's counts but covers payments from other phones as well, so it is
 * used for all home tasks, doubtful or not. Earlier days stand only in the bookings, which are
 * fetched just when a doubt needs them.
 */
async function askServer(open: readonly Doubt[]): Promise<Payments[] | null> {
  const tasks = await fetchEnergyTasks();
  const day = energyDay();
  const earlier = open.filter((doubt) => doubt.day !== day);
  const entries = earlier.length ? await fetchEnergyTransactions() : [];
  // With half an answer nothing is settled, as a missing booking would look like an unpaid reward.
  if (!tasks || !entries) return null;
  const lastNight = getLastNightDate();
  return [
    ...earlier.map((doubt) => bookedOn(entries, doubt)),
    ...tasks.flatMap(({ id, completedCount }) =>
      isHomeTaskId(id) ? [{ id, day, paid: completedCount, lastNight }] : [],
    ),
  ];
}

/** Brings the day's record in line with what has been paid, on whatever phone. False while the server doesn't answer. */
export async function settlePayments(): Promise<boolean> {
  // Taken before the first wait, so that one account's payments are never written into the record
  // of another.
  const isSameAccount = sameAccount();
  const open = await doubts();
  const payments = (await shouldUseServerLedger())
    ? await askServer(open)
    : open.map((doubt) => bookedOn(getEnergyTransactions(), doubt));
  if (!payments || !isSameAccount()) return false;
  // Must be read before the change below: settlePaid raises the claims to what was paid, and with
  // 1 known and 2 paid the difference would no longer show.
  const known = await todaysRuntime();
  await changeRuntime((state) => payments.reduce(settlePaid, state));
  // What was paid without the phone's hearing of it lies in the account, too.
  const isNews = payments.some(({ id, day, paid }) => paid > claimsOn(entryOf(known, id), day));
  if (isNews && (await shouldUseServerLedger())) await fetchEnergyAccount();
  return true;
}
