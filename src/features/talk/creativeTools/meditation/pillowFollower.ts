import { alert } from "@/platform/alert";
import type { BreathPhase } from "./breathTimeline";
import { followPillowBreath, isPillowRaised, settlePillowBreath, stopPillowBreath } from "./pillowBreath";
import type { PillowTarget } from "./types";

/** What the pillow under the head does in a practice. */
export type PillowPart = "none" | "settling" | "follows" | "lost";

const sayMute = () =>
  alert("枕头没有回应", "可能有一边还鼓着。Velmo会接着把它放平，躺着不舒服就先挪开。", [{ text: "知道了" }]);

/** Lets the pillow breathe along. The practice itself never waits for it. */
export function createPillowFollower(target: PillowTarget, tell: (part: PillowPart) => void) {
  /** The user's present stay, another object each time; null once it is over, or the pillow couldn't be settled. */
  let stay: object | null = null;
  let isSettled = false;
  let wanted: BreathPhase | null = null;
  let isSending = false;

  /** Over a slow network only the newest phase counts: the pillow must not fall behind ever further. */
  async function send() {
    if (isSending) return;
    isSending = true;
    while (stay && isSettled && wanted) {
      const [mine, phase] = [stay, wanted];
      wanted = null;
      const hasFollowed = await followPillowBreath(target, phase);
      if (stay === mine) tell(hasFollowed ? "follows" : "lost");
    }
    isSending = false;
  }

  return {
    /** Begins a stay; answers its end, which leaves the pillow level. */
    begin(): () => void {
      const mine = {};
      stay = mine;
      isSettled = false;
      tell("settling");
      void settlePillowBreath(target).then((isDone) => {
        if (stay !== mine) return;
        isSettled = isDone;
        if (!isDone) {
          stay = null;
          if (isPillowRaised()) void stopPillowBreath(target, sayMute);
        }
        tell(isDone ? "follows" : "lost");
        void send();
      });
      return () => {
        if (stay) void stopPillowBreath(target, sayMute);
        stay = null;
        wanted = null;
      };
    },
    follow(phase: BreathPhase): void {
      wanted = phase;
      void send();
    },
  };
}
