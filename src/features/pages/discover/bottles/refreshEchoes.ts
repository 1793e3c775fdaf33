import { coalesced } from "@/core/async";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { notifyBottleEcho } from "@/features/mind/notices/discoverNotices";
import { fetchBottleReplies, fetchSentBottles } from "@/features/play/social/api/bottleApi";
import { isOffline } from "@/features/play/social/api/socialCall";
import { addEchoes, bottleEchoes, setBottleNudgePending, toEcho } from "./echoStore";
import type { BottleEcho } from "./types";

/** After years there are many bottles, and each is asked for by itself. */
const AT_ONCE = 4;

/** What strangers answered, in the server's order. One bottle that can't be read keeps no other from its echoes. */
async function fetchEchoes(): Promise<BottleEcho[]> {
  const sent = await fetchSentBottles();
  const bottles = sent.ok ? sent.data : [];
  const found: BottleEcho[] = [];
  for (let from = 0; from < bottles.length; from += AT_ONCE) {
    const asked = bottles.slice(from, from + AT_ONCE);
    const answers = await Promise.all(asked.map(({ id }) => fetchBottleReplies(id)));
    answers.forEach((answer, index) => {
      const bottle = asked[index];
      if (answer.ok && bottle) found.push(...answer.data.map((reply) => toEcho(bottle, reply)));
    });
    if (answers.some(isOffline)) break;
  }
  return found;
}

/** Answers how many echoes are new. */
export const refreshBottleEchoes = coalesced(async (): Promise<number> => {
  const scope = captureMemoryScope();
  const found = await fetchEchoes();
  await bottleEchoes.load();
  if (!found.length || !isMemoryScopeCurrent(scope)) return 0;
  const known = bottleEchoes.get().seen.length;
  void bottleEchoes.change((state) => addEchoes(state, found));
  const count = bottleEchoes.get().seen.length - known;
  if (count > 0) {
    void setBottleNudgePending();
    void notifyBottleEcho(count).catch(() => undefined);
  }
  return count;
});
