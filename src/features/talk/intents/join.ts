/*
 * Hands the dropping of held requests to the app as this feature's `forget`.
 */
import type { Feature } from "@/core/feature";
import { dropHeldIntents } from "./index";

export const intents: Feature = { reset: { forget: dropHeldIntents } };
