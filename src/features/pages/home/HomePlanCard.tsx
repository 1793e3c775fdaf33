/*
 * Joins the sleep programme's card to the stored age range and to the ways into its join, diary,
 * questionnaire and manage views.
 */
import { useStored } from "@/core/useStored";
import { openCbti } from "@/features/mind/cbti/openCbti";
import { CbtiHomeCard } from "@/features/pages/cbti/home/CbtiHomeCard";
import { sleepPersona } from "@/features/user/profile/personaStore";

/** The sleep programme's place on home. */
export function HomePlanCard() {
  // No persona and no age range both count as "secret". The card then gets null: neither adult nor
  // minor is assumed.
  const age = useStored(sleepPersona)?.ageRange ?? "secret";
  return (
    <CbtiHomeCard
      isAdult={age === "secret" ? null : age !== "under_18"}
      onOpenJoin={() => openCbti({ kind: "join" })}
      onOpenDiary={() => openCbti({ kind: "diary" })}
      onOpenQuestionnaire={() => openCbti({ kind: "questionnaire" })}
      onOpenManage={() => openCbti({ kind: "manage" })}
    />
  );
}
