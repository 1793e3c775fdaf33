import { isToolAvailable } from "@/features/talk/creativeTools/creativeTools";
import { openPage } from "@/ui/pages";
import { emitCompanionIntent, openToolIntent } from "./companionIntent";

/** The way to one of Velmo's tools; none while it is still to come. */
export const toTool = (id: string): (() => void) | undefined =>
  isToolAvailable(id)
    ? () => {
        emitCompanionIntent(openToolIntent(id));
        openPage("companion");
      }
    : undefined;
