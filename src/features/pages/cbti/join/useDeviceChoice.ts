/*
 * Loads the devices that can be offered for the plan and holds the user's choice among them,
 * together with whether the bed is shared. Loading starts once the hook is wanted, and again at
 * each retry; either way the list and the choice begin empty, while the shared bed answer stays.
 * Whether a bedside device is among the chosen is worked out anew at each render.
 */
import { useEffect, useState } from "react";
import { type CbtiDeviceCandidate, loadCbtiDeviceCandidates } from "@/features/mind/cbti/deviceCandidates";
import { cbtiDeviceKey } from "@/features/mind/cbti/deviceIdentity";
import { hasBedsideDevice } from "./joinRules";

type Loaded = "loading" | "failed" | "ready";

/** The account's devices, which load while the user still reads. All that may be chosen are, until he says otherwise. */
export function useDeviceChoice(isWanted: boolean) {
  // Its value means nothing by itself. Raising it changes the effect's dependencies, which is what
  // makes a retry load again.
  const [attempt, setAttempt] = useState(0);
  const [loaded, setLoaded] = useState<Loaded>("loading");
  const [candidates, setCandidates] = useState<CbtiDeviceCandidate[]>([]);
  const [chosen, setChosen] = useState<string[]>([]);
  const [isBedShared, setBedShared] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again at each attempt
  useEffect(() => {
    if (!isWanted) return;
    // Belongs to one run of the effect. The cleanup sets it, so a list that arrives after a retry
    // or after unmounting can't overwrite newer state.
    let isOver = false;
    setLoaded("loading");
    setCandidates([]);
    setChosen([]);
    loadCbtiDeviceCandidates().then(
      (list) => {
        if (isOver) return;
        setCandidates(list);
        // Devices without remoteBound stay in the candidates but don't start out chosen.
        setChosen(list.filter(({ remoteBound }) => remoteBound).map(({ device }) => cbtiDeviceKey(device)));
        setLoaded("ready");
      },
      () => {
        if (!isOver) setLoaded("failed");
      },
    );
    return () => {
      isOver = true;
    };
  }, [isWanted, attempt]);

  return {
    loaded,
    candidates,
    chosen,
    isBedShared,
    isWatched: hasBedsideDevice({ candidates, chosen }),
    retry: () => setAttempt((count) => count + 1),
    toggle: (key: string) =>
      setChosen((keys) => (keys.includes(key) ? keys.filter((other) => other !== key) : [...keys, key])),
    toggleShared: () => setBedShared((isShared) => !isShared),
  };
}

export type DeviceChoiceState = ReturnType<typeof useDeviceChoice>;
