/*
 * Carries out what `readDreamChange` reads from a message: it picks the dream, works out the new
 * text and writes it to the diary. Deleting and replacing first answer with a question card, whose
 * `message` and `source` let `dreamGoesOn` turn a yes into a sentence that names the same dream
 * and counts as sure. That sentence comes through `run` again and only then changes anything.
 */
import { cutText } from "@/core/cutText";
import { toSimplified } from "@/core/simplified";
import { removeDream, rewriteDream } from "@/features/mind/dreams/diary/changeDream";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { A_WORD, aboutTheSame } from "@/features/mind/memory/sameMatter";
import type { AgentTool, ToolAnswer } from "@/features/talk/agent/agentTypes";
import { problem } from "@/features/talk/agent/nights/nightTables";
import {
  type DreamChange,
  dreamGoesOn,
  FORGET_DREAM,
  HAS_REMOVED,
  openEars,
  REWRITE_DREAM,
  readDreamChange,
  sourceOf,
} from "./dreamChanges";
import { isFromVelmo } from "./filledForms";

const QUOTED = 40;
/**
 * A text of exactly 40 characters is quoted whole; from 41 on it is cut and gets the ellipsis.
 */
const quote = (text: string) => `「${text.length > QUOTED ? `${cutText(text, QUOTED)}…` : text}」`;
const say = (summary: string): ToolAnswer => ({ summary, payload: { kind: "action", action: "dream" } });

/** The dream as it stands in the diary, below what is said of it. */
export const showDream = (summary: string, { id, text }: Pick<DreamEntry, "id" | "text">): ToolAnswer => ({
  summary,
  payload: { kind: "text", markdown: `**${text}**`, source: sourceOf(id) },
  followUpChips: ["帮我解梦", "派遣梦境替身", "生成插画"],
});

const askToDelete = ({ id, text }: DreamEntry): ToolAnswer => ({
  summary: `要把${quote(text)}从梦境日记里删掉吗？`,
  payload: { kind: "action", action: FORGET_DREAM, message: text, source: sourceOf(id) },
  followUpChips: ["删掉它", "留着"],
});

/**
 * Unlike the card for deleting, `message` holds the new words here: a yes has to repeat them, as
 * nothing else keeps them.
 */
const askToRewrite = ({ id, text }: DreamEntry, next: string): ToolAnswer => ({
  summary: `要把日记里的${quote(text)}整个换成下面这句吗？`,
  payload: { kind: "action", action: REWRITE_DREAM, message: next, source: sourceOf(id) },
  followUpChips: ["改吧", "留着"],
});

/**
 * Kinds that change no words give the text back as it is.
 */
function rewritten({ text }: DreamEntry, change: DreamChange): string {
  if (change.do === "add") return `${text}，${change.text}`;
  if (change.do === "rewrite") return change.text;
  if (change.do !== "correct") return text;
  // Searched in simplified characters but cut from the original, which relies on both having the
  // same length. "她在洗衣裳" with 洗衣裳 to 洗菜 is found at 2 and gives "她在洗菜"; only the first place is
  // changed.
  const at = toSimplified(text).indexOf(toSimplified(change.from));
  return at < 0 ? text : text.slice(0, at) + change.to + text.slice(at + change.from.length);
}

/** The dream that is meant, out of all that are the user's own. */
function findMeant(change: DreamChange, own: readonly DreamEntry[]): DreamEntry | undefined {
  // An id that is gone finds nothing, rather than falling back to another dream.
  if (change.id) return own.find(({ id }) => id === change.id);
  const about = change.do === "delete" ? change.about : "";
  // Without a description the first of the diary is meant; with one that fits nothing, none is.
  return about ? aboutTheSame(about, own, A_WORD)[0] : own[0];
}

/** Changes a dream of the diary, reads it out, or deletes it once the user has said yes. */
export const dreamChangeTool: AgentTool = {
  id: "dream.change",
  before: "dream.record",
  request: {
    finds: (text) => readDreamChange(text) !== null,
    plainly: /./,
    mayBeLong: true,
    read: (clause) => ({ query: clause }),
  },
  wording: "exact",
  goesOn: dreamGoesOn,
  async run({ text = "", query = "" }, assertActive) {
    await openEars();
    const change = readDreamChange(text) ?? readDreamChange(query);
    // Answered before the diary is read: no wording clears it from the chat.
    if (change?.do === "clear") return say("要全部清空，得你自己点：「设置 → 数据管理 → 梦境日记」。");
    const own = (await dreamDiary.load()).filter(({ id }) => !isFromVelmo(id));
    const dream = change && findMeant(change, own);
    if (!dream) return say("梦境日记里没有这个梦。");
    if (change.do === "keep") return say("好，留着。");
    if (change.do === "tell") return showDream(`记的是：${dream.text}`, dream);
    const isDeleting = change.do === "delete";
    const next = rewritten(dream, change);
    // A yes is one to the dream that was named.
    const isSure = change.id !== undefined && "isSure" in change && change.isSure;
    if (isDeleting && !isSure) return askToDelete(dream);
    // Comes before the question about rewriting, so nobody is asked to agree to the words that
    // already stand there.
    if (!isDeleting && next === dream.text) return showDream("没有改动，现在记的是这样。要改哪儿，再说一遍。", dream);
    if (change.do === "rewrite" && !isSure) return askToRewrite(dream, next);
    // The last step before the diary is written: if it throws, the dream stays as it was.
    assertActive?.();
    const isStored = isDeleting ? await removeDream(dream.id) : await rewriteDream(dream.id, next);
    if (!isStored)
      return problem("没能改成，手机大概满了。日记还是原来的样子。", "日记没有改动", "腾出一点空间，再说一次", []);
    // `dream` still holds the old words, so the card gets a copy with the new ones.
    return isDeleting ? say(HAS_REMOVED) : showDream(`改好了：${quote(next)}`, { ...dream, text: next });
  },
};
