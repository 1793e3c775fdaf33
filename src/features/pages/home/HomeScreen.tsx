/*
 * Gathers what home needs from outside React and hands it to HomeV3, which does the drawing. It
 * combines the night data with three subscriptions: open pages, the account scope and arriving
 * data. From these it works out whether home is ready and whether it is really seen.
 */
import { useSyncExternalStore } from "react";
import { useHomeAdvice } from "@/features/pages/report/advice/useHomeAdvice";
import { getSleepInsightScope, subscribeSleepInsightScope } from "@/features/user/account/insightScope";
import { isDataArriving, subscribeArrivals } from "@/features/user/sync/pull";
import type { PageProps } from "@/ui";
import { openedPages, subscribePages } from "@/ui/pages";
import { HomeV3 } from "./HomeV3";
import { useHomeVisits } from "./useHomeVisits";

/**
 * A page may still be listed after it has closed, so the list's length alone doesn't tell whether
 * home is covered.
 */
const isCovered = () => openedPages().some(({ isOpen }) => isOpen);
/**
 * Joined into a string because useSyncExternalStore compares snapshots by identity: an object
 * built anew on each call would look like a change every time. Another owner or another generation
 * gives another key.
 */
const sessionKey = () => {
  const scope = getSleepInsightScope();
  return scope && `${scope.ownerKey}:${scope.generation}`;
};

/** Home follows the nights also behind the other tabs, and so comes back as it stands now, without a flash. */
export default function HomeScreen({ visible }: PageProps<"home">) {
  const { sleep, isReady, daily, detail, experiment } = useHomeAdvice(true);
  const isUnderPage = useSyncExternalStore(subscribePages, isCovered, isCovered);
  const session = useSyncExternalStore(subscribeSleepInsightScope, sessionKey, sessionKey);
  // While data is still arriving, a missing last night may yet come, so home isn't called ready. A
  // night that is already known is shown without waiting for the rest.
  const isArriving = useSyncExternalStore(subscribeArrivals, isDataArriving, isDataArriving);
  useHomeVisits(visible, sleep.reload);
  return (
    <HomeV3
      sleep={sleep}
      isReady={isReady && (sleep.lastNight !== null || !isArriving)}
      isSeen={visible && !isUnderPage}
      session={session}
      daily={daily}
      advice={detail}
      experiment={experiment}
    />
  );
}
