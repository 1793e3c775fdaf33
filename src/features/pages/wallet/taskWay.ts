/*
 * Turns a task id into a function that opens the task's place, or into undefined. The wallet calls
 * the function after a tap, and its task list uses the bare presence of one to decide whether an
 * unproved task is worth showing.
 */
import { getTaskDestination } from "@/features/play/tasks";
import { toTool } from "@/features/talk/intents/toTool";
import { openPage } from "@/ui";

/** Leads to where a task is done; nothing while that place is still to come. */
export function taskWay(taskId: string): (() => void) | undefined {
  const destination = getTaskDestination(taskId);
  switch (destination?.kind) {
    case "morning_checkin":
      return () => openPage("checkIn");
    case "device_control":
      return () => openPage("devices");
    case "sleep_monitor":
      return () => openPage("sleepMonitor");
    case "sound_player":
      return () => openPage("soundPlayer");
    case "dream_recorder":
      return toTool("dream_recorder");
    case "companion":
      return toTool(destination.intent.openTool);
    default:
      return undefined;
  }
}
