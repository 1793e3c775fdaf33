import { createContext, useContext } from "react";
import type { VoiceMessageActions } from "@/features/talk/chat/turn/voiceDrafts";

export const VoiceMessageActionsContext = createContext<VoiceMessageActions | null>(null);

/** What the user can do with a recording that is not sent yet. */
export const useVoiceMessageActions = (): VoiceMessageActions | null => useContext(VoiceMessageActionsContext);
