/*
 * Takes a dream told in the talk into the diary. The request patterns say which messages are meant
 * for it; `run` then looks for the dream, first in what was told before and then in the message
 * itself. One of four replies follows: the recorder page when there is no dream, the entry that is
 * already there, a problem when storing fails, or a quote of the new entry.
 */
import { cutText } from "@/core/cutText";
import { localClock } from "@/core/time";
import { addDreamEntry, dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import type { AgentTool } from "@/features/talk/agent/agentTypes";
import { problem } from "@/features/talk/agent/nights/nightTables";
import { said } from "@/features/talk/agent/requests/phrases";
import { openPage } from "@/ui/pages";
import { dreamGoesOn, openEars, sourceOf } from "./dreamChanges";
import { showDream } from "./dreamChangeTool";

/** Nobody asked how it felt. */
export const UNASKED_MOOD = "未知";
const QUOTED = 40;

/** A dream told in the conversation goes into the diary at once. */
export const dreamRecordTool: AgentTool = {
  id: "dream.record",
  before: "sound.play",
  request: {
    labels: ["dream_keep"],
    finds: said("记梦|记录梦|记个梦|我梦到|我梦见|做了一个梦", "^[记存] … 梦"),
    plainly:
      /^(?:记[下录]?|存[下档])(?:一个|一条|一下|个)?我?(?:昨晚|昨夜)?(?:做的|的)?(?:梦境|梦)(?:\s*$|[:：]|[\s,，]+\S|我梦[到见])|^记(?:[录下住]|一下)(?:一下|下?来)?吧?我?(?:刚刚?才?|昨[晚夜]|夜里)*(?:梦[到见]|做了一?个.{0,6}梦)/,
    mayBeLong: true,
  },
  wording: "exact",
  goesOn: dreamGoesOn,
  async run({ text: message = "", told = [] }, assertActive) {
    const [{ findDreamBefore, findDreamText }] = await Promise.all([import("./findDreamText"), openEars()]);
    const before = findDreamBefore(message, told);
    const text = before || findDreamText(message);
    if (!text) {
      return {
        summary: "好，打开记梦面板了。写下梦后可以生成插画。",
        payload: { kind: "action", action: "open_dream_recorder", message: "打开记梦面板" },
        followUpChips: ["帮我解梦", "派遣梦境替身"],
        open: () => openPage("dreamRecorder", {}),
      };
    }
    // A dream found in earlier messages may have been noted already, so it is looked up without
    // its leading 梦见. One told in this very message is added without that search.
    const known = before && (await dreamDiary.load()).find((dream) => dream.text.includes(before.replace(/^梦见/, "")));
    if (known) return showDream("这个梦已经在日记里了。要添什么，直接说。", known);
    // Stands after the loads and before the write: if it throws, the diary is unchanged.
    assertActive?.();
    const now = Date.now();
    const id = `dream_${now}`;
    const isStored = await addDreamEntry({
      id,
      date: localClock(now).date.slice(5),
      text,
      tags: [],
      mood: UNASKED_MOOD,
    });
    if (!isStored) {
      return problem(
        "这个梦没能存进日记，手机大概满了。它还在这段聊天里，丢不了。",
        "没有存进日记",
        "腾出一点空间，再说一次",
        [],
      );
    }
    // Length counts UTF-16 units. The cut is for this quote; the diary and the markdown get the
    // whole text.
    const quote = text.length > QUOTED ? `${cutText(text, QUOTED)}…` : text;
    return {
      summary: `记下了：「${quote}」。要解梦还是让Velmo替你续看？`,
      payload: {
        kind: "text",
        markdown: `已写入梦境日记。\n\n**${text}**\n\n你可以说「帮我解梦」或「替我看后面」。`,
        source: sourceOf(id),
      },
      followUpChips: ["帮我解梦", "派遣梦境替身", "生成插画"],
    };
  },
};
