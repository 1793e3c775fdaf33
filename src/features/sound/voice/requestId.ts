import { randomBase36 } from "@/core/ids";

/** Names one speech or recognition job towards the server, so that a repeated request counts once. */
export const createVoiceRequestId = (): string => `voice_${Date.now().toString(36)}_${randomBase36()}`;
