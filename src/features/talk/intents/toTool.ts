import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import { openPage } from "@/ui/pages";
import { emitCompanionIntent, openToolIntent } from "./companionIntent";

/** The way to one of Velmo's tools; none while it is still to come. */
export function toTool(id: string): (() => void) | undefined {
  const tool = getCreativeTool(id);
  return (
    tool &&
    (tool.startAlone ??
      (() => {
        emitCompanionIntent(openToolIntent(id));
        openPage("companion");
      }))
  );
}
