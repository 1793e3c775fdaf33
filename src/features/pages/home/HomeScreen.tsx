import { useEffect, useEffectEvent, useSyncExternalStore } from "react";
import { useStored } from "@/core/useStored";
import { openCbti } from "@/features/mind/cbti/openCbti";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { CbtiHomeCard } from "@/features/pages/cbti/home/CbtiHomeCard";
import { useLive } from "@/features/pages/cbti/useLive";
import { useHomeAdvice } from "@/features/pages/report/advice/useHomeAdvice";
import { getSleepInsightScope, subscribeSleepInsightScope } from "@/features/user/account/insightScope";
import { fetchEnergyAccount } from "@/features/user/energy/energyClient";
import { sleepPersona } from "@/features/user/profile/personaStore";
import { subscribeAppState } from "@/platform/appState";
import { openPage, type PageProps } from "@/ui";
import { openedPages, pageLoader, subscribePages } from "@/ui/pages";
import { HomeV3 } from "./HomeV3";
import { consumeOpenHomeSurface, subscribeOpenHomeSurface } from "./homeSurface";
import { runHomeVisit } from "./joined";

/** Home is looked at anew when its tab is opened, when the app comes back, and when the night has ended meanwhile. */
function useVisits(isVisible: boolean, onVisit: () => void): void {
  const visit = useEffectEvent(onVisit);
  const lastNight = useLive(() => getLastNightDate());
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new morning is a new visit
  useEffect(() => {
    if (!isVisible) return;
    visit();
    return subscribeAppState((isActive) => isActive && visit());
  }, [isVisible, lastNight]);
}

const openSurface = () => {
  const surface = consumeOpenHomeSurface();
  if (surface && pageLoader(surface)) openPage(surface);
};

const isCovered = () => openedPages().some(({ isOpen }) => isOpen);
const sessionKey = () => {
  const scope = getSleepInsightScope();
  return scope && `${scope.ownerKey}:${scope.generation}`;
};

/** It follows the nights also behind the other tabs, and so comes back as it stands now, without a flash. */
export default function HomeScreen({ visible }: PageProps<"home">) {
  const { sleep, isReady, daily, detail, experiment } = useHomeAdvice(true);
  const persona = useStored(sleepPersona);
  const isUnderPage = useSyncExternalStore(subscribePages, isCovered, isCovered);
  const session = useSyncExternalStore(subscribeSleepInsightScope, sessionKey, sessionKey);
  const age = persona?.ageRange ?? "secret";

  useVisits(visible, () => {
    void sleep.reload();
    void fetchEnergyAccount();
    void runHomeVisit();
  });
  useEffect(() => subscribeOpenHomeSurface(openSurface), []);

  return (
    <HomeV3
      sleep={sleep}
      isReady={isReady}
      isSeen={visible && !isUnderPage}
      session={session}
      daily={daily}
      advice={detail}
      experiment={experiment}
      planSlot={
        <CbtiHomeCard
          isAdult={age === "secret" ? null : age !== "under_18"}
          onOpenJoin={() => openCbti({ kind: "join" })}
          onOpenDiary={() => openCbti({ kind: "diary" })}
          onOpenQuestionnaire={() => openCbti({ kind: "questionnaire", phase: "baseline" })}
          onOpenManage={() => openCbti({ kind: "manage" })}
        />
      }
    />
  );
}
