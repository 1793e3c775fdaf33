import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/features/play/nightSchool/switches";
import type { AgentActionHandlers } from "./agentTypes";

/** Opens what a tool's answer asks for; answers whether the screen could. */
export function handleAgentAction(action: string, handlers: AgentActionHandlers, toolId?: string): boolean {
  const { insertTool, onOpenNightSchool } = handlers;
  const open = {
    open_dream_recorder: handlers.onOpenDreamRecorder,
    open_devices: handlers.onOpenDevices,
    open_shop: handlers.onOpenShop,
    open_sound_player: handlers.onOpenSoundPlayer,
    open_night_school: NIGHT_SCHOOL_ENTRY_ENABLED ? onOpenNightSchool : undefined,
    insert_tool: toolId && insertTool ? () => insertTool(toolId) : undefined,
  }[action];
  open?.();
  return open !== undefined;
}
