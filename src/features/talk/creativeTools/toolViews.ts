import { createLateViews, useLateView } from "@/core/lateViews";
import type { CreativeTool, ToolView } from "./toolTypes";

const views = createLateViews<ToolView | undefined>("tools");

/** What the tool draws itself; nothing for one with a standard form. */
const fetchView = async ({ form }: CreativeTool) => (typeof form === "function" ? form() : undefined);

export const loadToolView = (tool: CreativeTool): Promise<void> => views.load(tool.id, () => fetchView(tool));
export const useToolView = (tool: CreativeTool): ToolView | undefined =>
  useLateView(views, tool.id, () => fetchView(tool));
