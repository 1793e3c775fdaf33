import { phone } from "@simulator/phone";
import type { MicPermission, MicRationale } from "./micPermission.types";

export const isMicAllowed = (): Promise<boolean> => phone.microphone.isAllowed();
/** A browser has words of its own. */
export const askForMic = (_rationale: MicRationale): Promise<MicPermission> => phone.microphone.ask();
