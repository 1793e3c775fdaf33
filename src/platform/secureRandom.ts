import { getRandomValues } from "expo-crypto";

/** Numbers of 32 bits that nobody can foresee, for what opens something; ids of records don't need it. */
export const secureRandom = (count: number): Uint32Array => getRandomValues(new Uint32Array(count));
