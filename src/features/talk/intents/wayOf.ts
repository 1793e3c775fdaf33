import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import { openPage } from "@/ui/pages";
import { emitCompanionIntent } from "./companionIntent";
import { toTool } from "./toTool";

/** Where an advice leads; nowhere while its tool is still to come. */
export function wayOf(action: HomeInsightAction): (() => void) | undefined {
  switch (action.kind) {
    case "morning_checkin":
      return () => openPage("checkIn");
    case "report":
      return () => openPage("report");
    case "sound_player":
      return () => openPage("soundPlayer");
    case "sleep_monitor":
      return () => openPage("sleepMonitor");
    case "companion_tool":
      return toTool(action.tool);
    case "companion":
      return () => {
        emitCompanionIntent({ initialMessage: action.initialMessage });
        openPage("companion");
      };
  }
}
