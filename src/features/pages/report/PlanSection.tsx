/*
 * Shows one of three things: the plan's report section while the level is anything but "off", a
 * row that opens the plan, or nothing at all when the plan is switched off.
 */
import { CBTI_PLAN_NAME } from "@/features/mind/cbti/copy/options";
import { openCbti } from "@/features/mind/cbti/openCbti";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { CbtiReportSection } from "@/features/pages/cbti/report/CbtiReportSection";
import { isCbtiSwitchedOff } from "@/features/pages/cbti/surfaces";
import { ListRow } from "@/ui";
import { cardStyles } from "./cards/cardStyles";

/** The six-week plan's record, or the way to it. */
export function PlanSection() {
  const { level } = usePlanMode();
  const isSwitchedOff = useCbtiState(({ current }) => isCbtiSwitchedOff(current));
  if (level !== "off") {
    return (
      <CbtiReportSection
        onOpenDiary={(nightDate) => openCbti({ kind: "diary", nightDate })}
        onOpenPlan={() => openCbti({ kind: "manage" })}
      />
    );
  }
  // Tested after the level on purpose of order: a plan whose level isn't "off" keeps its section
  // even if this is true.
  if (isSwitchedOff) return null;
  const label = `长期睡不着？试试「${CBTI_PLAN_NAME}」`;
  return <ListRow label={label} showChevron onPress={() => openCbti()} style={cardStyles.plainRow} />;
}
