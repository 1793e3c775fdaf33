import { useEffect, useState } from "react";
import { useStored } from "@/core/useStored";
import { getWeekKey } from "@/features/play/social/squad/squadRules";
import {
  claimSquadWeeklyReward,
  joinSleepSquad,
  refreshSleepSquad,
  sleepSquad,
} from "@/features/play/social/squad/squadStore";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { getApiSubjectType } from "@/features/user/account/session";
import { showToast, useLive } from "@/ui";

export interface SquadSeeker {
  /** What the circle is found by. */
  sleepType: string;
  mainConcern?: string;
  onRequireLogin: () => void;
}

interface Options extends SquadSeeker {
  isShown: boolean;
  refreshKey?: number;
  /** Said to who has joined. */
  welcome: string;
}

export const OUT_OF_REACH = "暂时连不上，还看不到你的眠友圈";

const getThisWeek = () => getWeekKey();

/** The circle as the server has it whenever it comes before the user, and on Monday at midnight. */
export function useSquad({ isShown, refreshKey, welcome, sleepType, mainConcern, onRequireLogin }: Options) {
  const state = useStored(sleepSquad);
  const week = useLive(getThisWeek);
  const [isJoining, setJoining] = useState(false);
  const [isClaiming, setClaiming] = useState(false);
  /** Whether there is a circle then, nobody knows: another phone may have joined one. */
  const [isOutOfReach, setOutOfReach] = useState(false);
  const look = async () => setOutOfReach(!(await refreshSleepSquad()));
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked anew for each week and each change elsewhere
  useEffect(() => {
    if (isShown) void look();
  }, [isShown, refreshKey, week]);

  async function join() {
    setJoining(true);
    if (isApiEnabled() && (await getApiSubjectType()) !== "user") {
      showToast("请先登录后再加入眠友圈");
      onRequireLogin();
    } else {
      const answer = await joinSleepSquad(sleepType, mainConcern);
      showToast(answer.ok ? welcome : answer.message);
      if (!answer.ok) await look();
    }
    setJoining(false);
  }

  async function claim() {
    setClaiming(true);
    const { message } = await claimSquadWeeklyReward();
    showToast(message);
    await look();
    setClaiming(false);
  }
  return { ...state, isJoining, isClaiming, isOutOfReach, join, claim, look };
}
