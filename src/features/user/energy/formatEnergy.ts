/**
 * Writes energy amounts short, with one decimal, or in full with grouped digits.
 */
const fullFormat = new Intl.NumberFormat("zh-CN", { maximumFractionDigits: 3 });

/** 999, 2.5k, 1.3万. */
export function formatEnergy(amount: number): string {
  const short = (unit: number) => (Math.round((amount / unit) * 10) / 10).toFixed(1);
  // The larger unit is tried first, or 12,500 would read 12.5k.
  if (amount >= 10_000) return `${short(10_000)}万`;
  if (amount >= 1000) return `${short(1000)}k`;
  return String(amount);
}

export const formatEnergyFull = (amount: number): string => fullFormat.format(amount);
