import { keepsQuiet } from "@/core/quiet";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { useLive } from "@/ui";
import { isCbtiSwitchedOff } from "../surfaces";
import { InvitationFace } from "./InvitationFace";
import { PlanFace } from "./PlanFace";

interface Props {
  /** Null when the age is not known. */
  isAdult: boolean | null;
  onOpenJoin: () => void;
  onOpenDiary: () => void;
  onOpenQuestionnaire: () => void;
  onOpenManage: () => void;
}

/** The programme on the home tab: the running plan, or the invitation to one. */
export function CbtiHomeCard({ isAdult, onOpenJoin, ...openers }: Props) {
  const plan = useCbtiState(({ current }) => current?.plan ?? null);
  const { level } = usePlanMode();
  const isSwitchedOff = useCbtiState(({ current }) => isCbtiSwitchedOff(current));
  const isQuiet = useLive(keepsQuiet);
  if (plan && level !== "off") return <PlanFace plan={plan} {...openers} />;
  if (isSwitchedOff || isAdult === false || isQuiet) return null;
  return <InvitationFace isAdult={isAdult} onOpenJoin={onOpenJoin} />;
}
