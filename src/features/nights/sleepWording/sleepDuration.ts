/** 7h30m, 8h, 24分钟. Rounded to whole minutes first, so that no hour ever has sixty; half a minute counts up. */
export function formatSleepDuration(hours: number): string {
  if (!(hours > 0)) return "—";
  const minutes = Math.round(Math.round(hours * 6000) / 100);
  const [whole, rest] = [Math.floor(minutes / 60), minutes % 60];
  if (whole === 0) return `${rest}分钟`;
  return rest > 0 ? `${whole}h${rest}m` : `${whole}h`;
}

/** 6.25 hours read 6.3: halves go up, also where binary numbers fall just short. */
export const decimalHours = (hours: number): string => (Math.round(Math.round(hours * 1e6) / 1e5) / 10).toFixed(1);
