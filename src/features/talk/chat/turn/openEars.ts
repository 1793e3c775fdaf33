import { rest, restAfterEach, wait } from "@/core/async";
import { getAIReply } from "@/features/mind/velmo/content/offlineReplies";
import { openKnown } from "@/features/mind/velmo/known/findKnown";
import { findInScenes, openScenes } from "@/features/mind/velmo/said/findInScenes";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { listenAhead } from "@/features/mind/velmo/said/listen";
import { isMereTalk } from "@/features/mind/velmo/said/moment";
import { mayAskOfNight } from "@/features/talk/agent/nights/nightQuestion";
import { resolveAgentTool } from "@/features/talk/agent/registry";
import { hearStake } from "@/features/talk/safety/atStake";
import { isMereGroan, plainest, readForLearning } from "@/features/talk/safety/classifySafety";
import { isPlainDenial } from "@/features/talk/safety/denial";
import { likenessOf } from "@/features/talk/safety/learnt/likeness";
import { DANGER_RULES } from "@/features/talk/safety/signs/dangerRules";
import { userProfile } from "@/features/user/profile/profileStore";
import { toldWith } from "../routing/worry";
import { halfHeard } from "./halfHeard";
import { findRequest } from "./heardRequests";
import { readMessage } from "./readMessage";
import { hearInTalk } from "./saidToSound";

/** The phone has opened the page by then, and he has hardly typed a word. */
const SOON_MS = 1000;
const BETWEEN_MS = 100;
const SAID = "今天下班路上买了杯热豆浆";
const GROANED = "作业写不完，不想活了";
const ASKED = "昨晚几点醒的";
const KEPT = "帮我记一下，药放抽屉了";

/** What each ear hears first opens its tables and patterns. None of them takes these for his words. */
function* openForDanger() {
  yield plainest(SAID);
  for (const { signs, hints } of DANGER_RULES) {
    yield SAID.search(signs);
    yield SAID.search(hints);
  }
  yield readForLearning(SAID);
  yield hearBesides(SAID);
  yield likenessOf(SAID);
  yield hearStake([SAID], hearBesides);
  yield isMereGroan(GROANED);
}

/** The others, as a message passes them, and last what she says by herself. */
function* openForTalk() {
  yield isPlainDenial(SAID);
  yield hearInTalk(SAID);
  yield isMereTalk([SAID]);
  while (openScenes()) yield;
  while (openKnown()) yield;
  yield findInScenes([SAID], "");
  yield* listenAhead([SAID]);
  yield mayAskOfNight(SAID);
  yield isMereTalk([ASKED]);
  yield findRequest(SAID);
  for (const said of [SAID, ASKED, KEPT]) {
    yield resolveAgentTool(said);
    yield readMessage(said, { history: [] });
  }
  yield halfHeard(SAID, []);
  yield getAIReply(SAID, userProfile.get());
}

const forDanger = openForDanger();
const forTalk = openForTalk();

/**
 * The first word that the ears hear takes a phone seconds: their tables and patterns are opened beforehand, a little at a time, while he
 * reads and types. Ends when the returned function is called.
 */
export function openEars(): () => void {
  let isWanted = true;
  const open = async () => {
    await wait(SOON_MS);
    for (const ears of [forDanger, forTalk]) while (isWanted && !ears.next().done) await wait(BETWEEN_MS);
  };
  void open();
  return () => {
    isWanted = false;
  };
}

/** Hears a message a little at a time, before `hearDanger` does, which finds the most of it remembered. */
export async function prepareForDanger(said: string): Promise<void> {
  await restAfterEach(forDanger);
  readForLearning(said);
  await rest();
  const told = toldWith(said).join("，");
  plainest(told);
  hearBesides(told);
  await rest();
}

export const prepareForTalk = (): Promise<void> => restAfterEach(forTalk);
