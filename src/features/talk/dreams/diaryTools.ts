/*
 * Two chat tools that read the dream diary: one has recent dreams woven into a story, the other
 * finds a dream the message names or opens one at random. Both load the diary before they look at
 * it and have a fixed text for when there is nothing to show.
 */
import { pickOne } from "@/core/random";
import { generateDreamSeries } from "@/features/mind/ai/creativeTexts";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { whole } from "@/features/talk/agent/requests/phrases";
import { assessDanger } from "@/features/talk/chat/routing/assessDanger";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import { dreamGoesOn, findNamed, openEars } from "./dreamChanges";

/** A story of years would fit into no request. */
const TOLD = 12;
const NO_SERIES = "还没有梦境记录哦，先用梦境记录仪记几个梦，我才能帮你串成连续剧";
const NO_ARCHIVE = "档案馆空空如也，快去记录你的第一个梦吧";

export const dreamSeries: CreativeTool = {
  id: "dream_series",
  before: "dream_painter",
  name: "梦境连续剧",
  shortName: "梦连续剧",
  desc: "AI读取你最近的梦境记录，串成连续故事",
  triggers: ["梦境连续剧", "串梦", "梦境故事", "梦的故事", "我的梦境", "回顾梦境"],
  guides: ["📖 我把你最近的梦摊开，看看它们怎么连成一个故事。", "梦和梦之间常常藏着一条线，我们一起找找。"],
  tier: "creative",
  glyph: "Library",
  form: () => import("./SeriesForm"),
  async run() {
    // Cut first, then filtered: with 15 dreams, two of the first 12 held back leave 10, and no
    // older ones move up.
    const dreams = (await dreamDiary.load()).slice(0, TOLD).filter(({ text }) => !assessDanger(text, "dream"));
    return dreams.length
      ? generateDreamSeries(dreams, "梦境连续剧\n\n你的梦境正在被串联成一个故事…记录更多梦来解锁下一集")
      : { text: NO_SERIES };
  },
};

export const dreamArchive: CreativeTool = {
  id: "dream_archive",
  name: "梦境档案馆",
  shortName: "梦档案",
  desc: "一年后回放你的每个梦",
  labels: ["dream_diary"],
  triggers: ["梦境档案馆", "档案", "梦境回顾", "翻看梦境", "梦的历史", "梦日记", "梦境日记"],
  plainly: whole(
    "(?:看看?|查看|翻翻|翻看|打开)?我?的?梦境?日记",
    "我?(?:以前|之前|从前|曾经)*(?:有没有梦[到见]过?.{1,8}|梦[到见]过.{1,8}(?:[吗么没]|没有))",
  ),
  guides: ["📚 档案馆的灯亮了，想翻到哪一个晚上？", "你记下的梦都收在这里，慢慢翻，不赶时间。"],
  tier: "creative",
  glyph: "Archive",
  form: () => import("./ArchiveForm"),
  goesOn: dreamGoesOn,
  async guideFor(message) {
    // `findNamed` reads the diary without waiting, so it must be loaded first. The ears are opened
    // for `dreamGoesOn`, which hears the next message.
    await Promise.all([dreamDiary.load(), openEars()]);
    const dream = findNamed(message);
    return dream ? `记着呢：「${dream.text}」。` : null;
  },
  readRequest: (message) => ({ about: message }),
  async run() {
    const diary = await dreamDiary.load();
    if (!diary.length) return { text: NO_ARCHIVE };
    // Drawn from the whole diary, while `findNamed` passes over the entries that `isFromVelmo`
    // marks.
    const { date, text, tags, mood } = pickOne(diary);
    return { text: `随机翻阅\n\n${date}\n${text}\n\n标签：${tags.join(" ")}\n情绪：${mood}` };
  },
};
