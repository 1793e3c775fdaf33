import { useEffect, useRef, useState } from "react";
import { isSleepInsightScopeCurrent } from "@/features/user/account/insightScope";
import { hasCompletedQuestionnaire, loadSleepPersona } from "@/features/user/profile/personaStore";
import { defaultProfile, loadUserProfile, subscribeUserProfile } from "@/features/user/profile/profileStore";
import type { SleepPersona, UserProfile } from "@/features/user/profile/types";
import { scopeKey, useInsightScope } from "./useInsightScope";

interface Owned<T> {
  key: string;
  value: T;
}

/** The profile and persona of the account that is in now; what was loaded for another one is ignored. */
export function useAccountRecords(onQuestionnaireWanted: (wanted: boolean) => void) {
  const scope = useInsightScope();
  const key = scopeKey(scope);
  const [profile, setProfile] = useState<Owned<UserProfile> | null>(null);
  const [persona, setPersona] = useState<Owned<SleepPersona | null> | null>(null);

  useEffect(() => {
    if (!scope || !key) return;
    const load = () =>
      void loadUserProfile().then((value) => {
        if (isSleepInsightScopeCurrent(scope)) setProfile({ key, value });
      });
    load();
    return subscribeUserProfile(load);
  }, [scope, key]);

  // A guest's session often arrives after the guest: it must not open the questionnaire again, nor empty it.
  const wasAsked = useRef(false);
  useEffect(() => {
    if (!scope || !key) {
      wasAsked.current = false;
      return onQuestionnaireWanted(false);
    }
    void loadSleepPersona().then((value) => {
      if (!isSleepInsightScopeCurrent(scope)) return;
      setPersona({ key, value });
      if (wasAsked.current || hasCompletedQuestionnaire(value)) return;
      wasAsked.current = true;
      onQuestionnaireWanted(true);
    });
  }, [scope, key, onQuestionnaireWanted]);

  return {
    scope,
    scopeKey: key,
    /** A guest stays the same person when the server gets to know him, in the middle of a talk. */
    personKey: scope?.ownerKey.startsWith("user:") ? key : "guest",
    profile: profile?.key === key ? profile.value : defaultProfile,
    persona: persona?.key === key ? persona.value : null,
    setProfile: (value: UserProfile) => key && setProfile({ key, value }),
    setPersona: (value: SleepPersona) => key && setPersona({ key, value }),
  };
}
