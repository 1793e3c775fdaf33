import { plainText } from "@/core/plainText";
import { isMemoryActive } from "./memoryAvailability";
import { timeOf } from "./memoryEntry";
import { MAX_ACTIVE_MEMORIES } from "./memoryMerge";
import { mergeMemoryRetrieval, retrieveRelevantMemories } from "./memoryRetrieval";
import { getMemoriesSync } from "./memoryState";
import type { MemoryEntry } from "./types";

/** How many memories go with a reply as records; of the others only the words do. */
export const MOST_REPLY_MEMORIES = 12;
/** As much room as twelve of the longest take: a year's short ones fit in together. */
const ROOM = 3600;
const LONGEST_TEXT = 180;
const ROOM_OF_RECORD = 120;
const MOST_NEAR = 10;
const MOST_MANNERS = 6;
const MOST_OF_HEALTH = 12;

/** How to call or talk to the user, or what not to speak of. */
const MANNERS =
  /[叫喊]我|称呼|管我叫|我姓|[跟和对同]我(?:说|讲|聊)|说话|讲话|回[我复答]|语气|(?:别|不要|不许|少)(?:再|老|总|一直|跟我|对我|给我|在我面前)*(?:[提问劝催叫喊讲说发用]|安慰|开玩笑)|[说讲用](?:粤语|广东话|白话|方言|普通话|英[文语]|繁体|大白话)|表情|感叹号|啰嗦|简短/;

/** What he can't bear, has, or takes: advice about medicine or food must know it. */
const HEALTH =
  /过敏|不耐受|忌口|戒酒|[不没别唔]能?[吃喝碰食]|[吃喝]不[了得]|[药病症炎癌瘤孕喘痫]|胰岛素|激素|血[压糖脂]|[哺喂][乳奶]|[心肝肾胃肺甲][脏功衰梗亢减慌]|手术|支架|起搏器|透析|化疗/;

const newestFirst = (a: MemoryEntry, b: MemoryEntry) => timeOf(b.createdAt) - timeOf(a.createdAt);

function keptByUser(): MemoryEntry[] {
  const now = Date.now();
  return getMemoriesSync()
    .filter((entry) => entry.source === "user" && isMemoryActive(entry, now))
    .sort(newestFirst);
}

/** How the user asked to be called and talked to. */
export const rememberedManners = (): MemoryEntry[] =>
  keptByUser()
    .filter(({ text }) => MANNERS.test(plainText(text)))
    .slice(0, MOST_MANNERS);

/** The allergies, illnesses and medicines that the user asked her to remember. */
export const rememberedHealth = (): MemoryEntry[] =>
  keptByUser()
    .filter(({ text }) => HEALTH.test(plainText(text)))
    .slice(0, MOST_OF_HEALTH);

/**
 * What Velmo knows while she answers: first what has to do with the words, then what the user asked her to remember. "What
 * could I nibble before bed" shares no word with "I'm allergic to peanuts".
 */
export function recallForReply(said: string): MemoryEntry[] {
  const near = retrieveRelevantMemories(said, { limit: MOST_NEAR });
  const others = [...rememberedHealth(), ...keptByUser()];
  let room = ROOM;
  return mergeMemoryRetrieval([...near, ...rememberedManners()], others, MAX_ACTIVE_MEMORIES).filter(({ text }, at) => {
    room -= Math.min(text.length, LONGEST_TEXT) + (at < MOST_REPLY_MEMORIES ? ROOM_OF_RECORD : 0);
    return room >= 0;
  });
}
