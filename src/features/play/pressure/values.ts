export const PRESSURE_SMASH_ROOM_NAME = "压力粉碎室";
/** Energy for the first monster of a night. */
export const PRESSURE_SMASH_BREATH_SE = 3;
export const PRESSURE_SMASH_SEAL_MIN_HITS = 1;
/** From here on the monster breaks, and may be sealed. */
export const PRESSURE_SMASH_CRACK_AT_HITS = 8;
export const PRESSURE_SMASH_VELMO_EVERY_N_HITS = 5;
