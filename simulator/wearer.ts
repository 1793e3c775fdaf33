const SLOT_MINUTES = 30;
const SLOTS = 48;

/** The beginning of the phone's own day. */
export const midnight = (daysAgo = 0): number => {
  const day = new Date();
  day.setHours(0, 0, 0, 0);
  return day.setDate(day.getDate() - daysAgo);
};

/** What a calm wearer's body shows at a moment. */
export function bodyAt(at: number) {
  const wave = Math.sin(at / 4_000_000);
  return {
    heartRate: Math.round(64 + 6 * wave),
    spo2: Math.round(97 + wave),
    hrv: Math.round(48 - 9 * wave),
    stress: Math.round(32 + 10 * wave),
    temperature: Math.round((36.4 + 0.2 * wave) * 10) / 10,
  };
}

/** A day as a device records it by itself, with a time without a sample now and then. */
export function curveOf(field: keyof ReturnType<typeof bodyAt>, daysAgo = 0) {
  const startTimeMs = midnight(daysAgo);
  const values = Array.from({ length: SLOTS }, (_, slot) => {
    const at = startTimeMs + slot * SLOT_MINUTES * 60_000;
    return at < Date.now() && slot % 3 !== 1 ? bodyAt(at)[field] : 0;
  });
  return { startTimeMs, intervalMinutes: SLOT_MINUTES, values };
}
