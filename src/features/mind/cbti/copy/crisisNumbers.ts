/** Whom to call when somebody may harm himself. A build may name others; none is ever empty. */
export const CRISIS_NUMBERS = {
  /** The national line for psychological help. */
  hotline: process.env.EXPO_PUBLIC_CRISIS_HOTLINE?.trim() || "12356",
  ambulance: process.env.EXPO_PUBLIC_CRISIS_AMBULANCE?.trim() || "120",
  police: process.env.EXPO_PUBLIC_CRISIS_POLICE?.trim() || "110",
};
