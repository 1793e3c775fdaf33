import { requireOptionalNativeModule } from "expo";
import type { VoicePcm } from "./voicePcm.types";

/** Phones without the module record and play whole files. */
export const getNativeVoicePcm = (): VoicePcm | null => requireOptionalNativeModule<VoicePcm>("VelmoVoicePcm");
