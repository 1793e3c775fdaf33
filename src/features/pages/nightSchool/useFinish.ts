import { useRef, useState } from "react";
import { wait } from "@/core/async";
import { showToast } from "@/ui";
import { completeNightSchoolSession } from "./completion";
import { commitTonight } from "./labClass";
import { rescheduleNightSchoolNotifications } from "./notices";
import type { ClassResult } from "./stage/ClassFeed";
import { useEnergyGainFloater } from "./stage/energyGains";
import type { Evening } from "./useEvening";

/** How long what was earned is seen. */
const SEEN_MS = 900;

async function keepEvening({ input, episode, quest }: Evening, result?: ClassResult): Promise<number> {
  const experiment = result?.experiment ?? episode.nightLab?.experiment;
  // The experiment is kept before the class, whose reward may take a while: who puts the phone down now has begun it.
  if (!quest && result && experiment) await commitTonight(experiment, result);
  const { energyEarned, graduationBonus } = await completeNightSchoolSession({
    persona: input.sleepPersona,
    recentRecords: input.recentRecords,
    lastNightScore: input.lastNight?.score,
    episode,
    wallNote: result?.wallNote,
    ep6SessionMeta: result?.ep6,
  });
  void rescheduleNightSchoolNotifications();
  return energyEarned + graduationBonus;
}

/** The end of an evening: it is kept once, its reward seen, and the page closed. */
export function useFinish(evening: Evening, leave: () => void, isDark = false) {
  const kept = useRef<Promise<number> | null>(null);
  const [completing, setCompleting] = useState(false);
  const { showGain, floater } = useEnergyGainFloater(isDark);

  function keep(result?: ClassResult): Promise<number> {
    const keeping = kept.current ?? keepEvening(evening, result);
    kept.current = keeping;
    return keeping;
  }
  async function finish(result?: ClassResult): Promise<void> {
    if (completing) return;
    setCompleting(true);
    const earned = await keep(result).catch(() => null);
    setCompleting(false);
    if (earned === null) {
      kept.current = null;
      showToast("没有保存成功，请再试一次");
      return;
    }
    if (earned > 0) {
      showGain(earned);
      await wait(SEEN_MS);
    }
    leave();
  }
  return { keep, finish, completing, showGain, floater };
}
