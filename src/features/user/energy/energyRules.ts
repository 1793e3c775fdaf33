import { rollCivilDays } from "@/core/time";
import type { EnergyAccount } from "./types";

const STREAK_BONUS: [fromDays: number, bonus: number][] = [
  [31, 50],
  [15, 35],
  [8, 20],
  [4, 10],
  [0, 0],
];

export const defaultEnergyAccount: Readonly<EnergyAccount> = {
  balance: 0,
  totalEarned: 0,
  totalSpent: 0,
  streakDays: 0,
  maxStreakDays: 0,
  dailyEarned: 0,
  dailyCap: 200,
  lastCheckIn: null,
};

export const credit = (account: EnergyAccount, amount: number): EnergyAccount => ({
  ...account,
  balance: account.balance + amount,
  totalEarned: account.totalEarned + amount,
});

/** Nothing when the balance does not reach, or when the price is none. */
export const debit = (account: EnergyAccount, amount: number): EnergyAccount | undefined =>
  amount >= 0 && account.balance >= amount
    ? { ...account, balance: account.balance - amount, totalSpent: account.totalSpent + amount }
    : undefined;

/** Goes on with the streak, or begins one; nothing when this day is checked in already. The bonus stands outside the day's cap. */
export function openDay(
  account: EnergyAccount,
  date: string,
  today: string,
): { account: EnergyAccount; streakBonus: number } | undefined {
  if (account.lastCheckIn === date) return undefined;
  const streakDays = account.lastCheckIn === rollCivilDays(today, -1) ? account.streakDays + 1 : 1;
  const streakBonus = STREAK_BONUS.find(([from]) => streakDays >= from)?.[1] ?? 0;
  const maxStreakDays = Math.max(account.maxStreakDays, streakDays);
  const opened = { ...account, streakDays, maxStreakDays, lastCheckIn: date };
  return { account: credit(opened, streakBonus), streakBonus };
}

/** A streak that yesterday already had no part in is over, though nothing has counted anew since. */
export const livingStreak = ({ lastCheckIn, streakDays }: EnergyAccount, today: string): number =>
  lastCheckIn !== null && lastCheckIn < rollCivilDays(today, -1) ? 0 : streakDays;
