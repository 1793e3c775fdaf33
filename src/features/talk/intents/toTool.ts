import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import { openPage } from "@/ui/pages";
import { emitCompanionIntent, openToolIntent } from "./companionIntent";

/** The way to one of Velmo's tools. What needs no talk opens wherever the user is. */
export const toTool = (id: string) => (): void => {
  const { page, startAlone } = getCreativeTool(id) ?? {};
  if (page) return void page.open();
  if (startAlone) return void startAlone();
  emitCompanionIntent(openToolIntent(id));
  openPage("companion");
};
