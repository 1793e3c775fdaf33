/*
 * Loads the unreviewed night worries for a plan scope and lets the caller mark them as reviewed.
 * Session and list arrive asynchronously, so the scope is compared again before either is used,
 * and what belongs to a scope left behind is dropped.
 */
import { useEffect, useState } from "react";
import { getCbtiPlanScopeKey } from "@/features/mind/cbti/store/planStore";
import { markWorriesReviewed, unreviewedNightWorries } from "@/features/mind/cbti/store/worries";
import type { CbtiWorry } from "@/features/mind/cbti/types";
import { captureApiUserSession } from "@/features/user/account/captures";

interface Held {
  scope: string | null;
  worries: CbtiWorry[];
}
const NONE: Held = { scope: null, worries: [] };
const isStill = (scope: string) => getCbtiPlanScopeKey() === scope;

/** What the user wrote down at night, to look at by day. Without a scope, nothing. */
export function useNightWorries(scope: string | null) {
  const [held, setHeld] = useState(NONE);
  useEffect(() => {
    if (!scope) return;
    let isLeft = false;
    const isWanted = () => !isLeft && isStill(scope);
    async function load(wanted: string) {
      const session = await captureApiUserSession().catch(() => null);
      if (!session || !isWanted()) return;
      const worries = await unreviewedNightWorries(session);
      if (isWanted()) setHeld({ scope: wanted, worries });
    }
    void load(scope);
    return () => {
      isLeft = true;
    };
  }, [scope]);

  async function review() {
    if (!scope || !isStill(scope)) return;
    const ids = held.worries.map(({ id }) => id);
    // Emptied before the session is awaited, so the list disappears at once.
    setHeld({ scope, worries: [] });
    const session = await captureApiUserSession().catch(() => null);
    if (session && isStill(scope)) await markWorriesReviewed(ids, session);
  }
  // Right after a scope change the held list still belongs to the previous one; comparing the
  // scopes keeps it off the screen until the new list is in.
  return { worries: scope && held.scope === scope ? held.worries : [], review };
}
