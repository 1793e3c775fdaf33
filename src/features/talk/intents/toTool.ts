import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import { openPage } from "@/ui/pages";
import { emitCompanionIntent, openToolIntent } from "./companionIntent";

/** The way to one of Velmo's tools; none while it is still to come. What needs no talk opens wherever the user is. */
export function toTool(id: string): (() => void) | undefined {
  const tool = getCreativeTool(id);
  if (!tool) return undefined;
  const { page, startAlone } = tool;
  if (page) return () => page.open();
  return (
    startAlone ??
    (() => {
      emitCompanionIntent(openToolIntent(id));
      openPage("companion");
    })
  );
}
