import { eveningDay } from "@/core/days";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { subscribeAppState } from "@/platform/appState";
import { ClassPlayer } from "./classPlayer";
import { PausingClock } from "./clock";
import { createLineWriter } from "./lineWriter";
import type { ClassScene } from "./openingState";
import { claimNightSchoolStepReward } from "./stepRewards";
import { createClassVoice } from "./voice";

export interface OpenClass {
  player: ClassPlayer;
  clock: PausingClock;
}

/** Homework leads to other tabs, and the class waits there for its user's return. */
let waiting: (OpenClass & { evening: string; scope: number }) | null = null;

function isTonights({ episode }: ClassScene): boolean {
  if (!waiting || waiting.evening !== eveningDay() || !isMemoryScopeCurrent(waiting.scope)) return false;
  const known = waiting.player.run.episode;
  return known.episodeIndex === episode.episodeIndex && known.season === episode.season;
}

/** Tonight's class where it was left at its homework, or one from the beginning. */
export function openClass(scene: ClassScene, playbackKey: string): OpenClass {
  if (waiting && isTonights(scene)) return waiting;
  const clock = new PausingClock();
  const player = new ClassPlayer(scene, {
    clock,
    voice: createClassVoice(playbackKey),
    writeLine: createLineWriter(),
    claimStep: claimNightSchoolStepReward,
    hearDanger,
    hearWithSecondEar,
  });
  return { player, clock };
}

/** Plays until the returned function is called; while the app is left, the class stands still. */
export function attendClass(open: OpenClass): () => void {
  const { player, clock } = open;
  waiting = null;
  const unfollow = subscribeAppState((isActive) => (isActive ? clock.go() : clock.hold()));
  clock.go();
  player.run.start();
  return () => {
    unfollow();
    if (player.run.get().showHomework) {
      waiting = { ...open, evening: eveningDay(), scope: captureMemoryScope() };
    } else player.run.stop();
  };
}
