import { cutText } from "@/core/cutText";
import { asWritten, toSimplified } from "@/core/simplified";
import { localClock } from "@/core/time";
import { addDreamEntry } from "@/features/mind/dreams/diary/diaryStore";
import type { AgentTool } from "@/features/talk/agent/agentTypes";
import { said } from "@/features/talk/agent/requests/phrases";
import { problem } from "@/features/talk/agent/tools/sleepTools";
import { openPage } from "@/ui/pages";

/** Nobody asked how it felt. */
export const UNASKED_MOOD = "未知";
const QUOTED = 40;

const ASKED = /[记存][录下档]?(?:一[个条下]|个)?我?(?:昨[晚夜]|昨天晚上)?(?:做的|的)?梦境?[\s:：，,。]*/;
const TOLD = /我?(?:梦到|梦见|梦里|做了一?个梦)了?[\s:：，,]*/;
const BEGINS_TOLD = new RegExp(`^(?:${TOLD.source})`);
const ASKS_ONLY = /^(?:吧|啊|呀|哦|呗|嘛|好吗|可以吗|行吗|谢谢你?|早安?|早上好|晚安|velmo|[\s\p{P}])*$/iu;
const POLITE_LINE = /^(?:帮我|请|我想).*/;
/** "Note that down", after the dream. */
const NOTES_IT = /[\s，,。！!]*(?:请|麻烦|你|帮我|给我)*记(?:[录下住]|一下)(?:一下|下?来)?吧?[\s\p{P}]*$/u;
const LEAST_UNMARKED = 12;

/** The dream in a message that asks to note one; "" when it only asks. All of it counts, however many lines it has. */
export function findDreamText(said: string): string {
  const message = toSimplified(said).replace(NOTES_IT, "");
  const asked = ASKED.exec(message);
  const afterRequest = asked ? message.slice(asked.index + asked[0].length) : "";
  const told = TOLD.exec(message);
  const afterTold = told ? message.slice(told.index + told[0].length) : "";
  const unmarked =
    !told && message.length > LEAST_UNMARKED && message.includes("梦") ? message.replace(POLITE_LINE, "") : "";
  const found = [afterRequest.replace(BEGINS_TOLD, ""), afterTold, asked ? "" : unmarked];
  return asWritten(said, found.find((text) => !ASKS_ONLY.test(text))?.trim() ?? "");
}

/** A dream told in the conversation goes into the diary at once. */
export const dreamRecordTool: AgentTool = {
  id: "dream.record",
  before: "sound.play",
  request: {
    finds: said("记梦|记录梦|记个梦|我梦到|我梦见|做了一个梦", "^[记存] … 梦"),
    plainly:
      /^(?:记[下录]?|存[下档])(?:一个|一条|一下|个)?我?(?:昨晚|昨夜)?(?:做的|的)?(?:梦境|梦)(?:\s*$|[:：]|[\s,，]+\S|我梦[到见])|^记(?:[录下住]|一下)(?:一下|下?来)?吧?我?(?:刚刚?才?|昨[晚夜]|夜里)*(?:梦[到见]|做了一?个.{0,6}梦)/,
    mayBeLong: true,
  },
  wording: "exact",
  async run({ text: message = "" }, assertActive) {
    const text = findDreamText(message);
    if (!text) {
      return {
        summary: "好，打开记梦面板了。写下梦后可以生成插画。",
        payload: { kind: "action", action: "open_dream_recorder", message: "打开记梦面板" },
        followUpChips: ["帮我解梦", "派遣梦境替身"],
        open: () => openPage("dreamRecorder", {}),
      };
    }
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
    const quote = text.length > QUOTED ? `${cutText(text, QUOTED)}…` : text;
    return {
      summary: `记下了：「${quote}」。要解梦还是让Velmo替你续看？`,
      payload: {
        kind: "text",
        markdown: `已写入梦境日记。\n\n**${text}**\n\n你可以说「帮我解梦」或「替我看后面」。`,
        source: `梦境日记 · ${id}`,
      },
      followUpChips: ["帮我解梦", "派遣梦境替身", "生成插画"],
    };
  },
};
