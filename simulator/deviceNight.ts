const MINUTE_MS = 60_000;

/** A night as devices tell it: its stages make up the minutes asleep. */
export function deviceNight(endTimeMs: number, totalMinutes = 440) {
  const deepMinutes = Math.round(totalMinutes * 0.2);
  const remMinutes = Math.round(totalMinutes * 0.22);
  const awakeMinutes = 12;
  return {
    totalMinutes,
    deepMinutes,
    remMinutes,
    lightMinutes: totalMinutes - deepMinutes - remMinutes,
    awakeMinutes,
    startTimeMs: endTimeMs - (totalMinutes + awakeMinutes) * MINUTE_MS,
    endTimeMs,
    sleepDayMs: endTimeMs,
  };
}

/** The end of the night that has just passed: twenty to seven, or a moment ago for who looks earlier. */
export function lastMorning(): number {
  const morning = new Date();
  morning.setHours(6, 40, 0, 0);
  return Math.min(morning.getTime(), Date.now() - MINUTE_MS);
}
