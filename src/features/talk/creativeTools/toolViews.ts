import { useEffect, useState } from "react";
import { createLog } from "@/core/log";
import type { CreativeTool, ToolView } from "./toolTypes";

const log = createLog("tools");
const views = new Map<string, ToolView>();

/** What the tool draws itself comes when it is first opened: the start stays light. */
export async function loadToolView({ id, form }: CreativeTool): Promise<void> {
  if (typeof form !== "function" || views.has(id)) return;
  try {
    views.set(id, await form());
  } catch (failure) {
    log.warn(id, "could not be loaded", failure);
  }
}

export const loadedToolView = (id = ""): ToolView | undefined => views.get(id);

export function useToolView(tool: CreativeTool): ToolView | undefined {
  const [view, setView] = useState(() => views.get(tool.id));
  useEffect(() => void loadToolView(tool).then(() => setView(views.get(tool.id))), [tool]);
  return view;
}
