import { asWritten, toSimplified } from "@/core/simplified";
import { lastRemovedDream } from "@/features/mind/dreams/diary/changeDream";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { readInstead } from "@/features/mind/memory/rewordMemory";
import { A_SIGN, A_WORD, aboutTheSame } from "@/features/mind/memory/sameMatter";
import { isMixOn } from "@/features/sound/sound";
import type { AgentPayload, GoesOn, LastAnswer } from "@/features/talk/agent/agentTypes";
import { readConsent } from "@/features/talk/agent/requests/consent";
import { isFromVelmo } from "./filledForms";

/**
 * What the ears have learnt comes with the talk, and not at the app's start, at which these tools join: whatever answers of a
 * dream opens them for the next message.
 */
let ears: {
  after: typeof import("@/features/talk/agent/memory/hearAfter");
  sound: typeof import("@/features/talk/agent/sound/hearSound");
} | null = null;
export async function openEars(): Promise<void> {
  const [after, sound] = await Promise.all([
    import("@/features/talk/agent/memory/hearAfter"),
    import("@/features/talk/agent/sound/hearSound"),
  ]);
  ears = { after, sound };
}

const ownDreams = () => dreamDiary.get().filter(({ id }) => !isFromVelmo(id));

/** What is to be done with a dream of the diary: that of the `id`, else the one that `about` tells of, or the one last noted. */
export type DreamChange = { id?: string } & (
  | { do: "delete"; about: string; isSure: boolean }
  | { do: "keep" | "tell" | "clear" }
  | { do: "add"; text: string }
  | { do: "rewrite"; text: string; isSure: boolean }
  | { do: "correct"; from: string; to: string }
);

/** How a card says which dream it shows. What is said next is about this one, though another was written since. */
export const sourceOf = (id: string): string => `梦境日记 · ${id}`;
const ADDRESS = new RegExp(`^${sourceOf("(\\S+?)")}[：:]`);

const THAT_DREAM = "(?:我|你|刚才?|刚刚|昨[晚天夜]|上一?|最后|[这那做记存写录下的新]|一?[个条场])*梦境?";
const AWAY = "(?:[删去抹](?:掉|了|除)*)";
const SOFT = "[吧啊呀哦了\\s。！!]*";
const READ = "(?:念|读)(?:一?[念读遍]|出来|一下|给)*";

const DELETE = new RegExp(
  `^(?:(?:把|将)?${THAT_DREAM}(?:给我|给)?${AWAY}|${AWAY}${THAT_DREAM}|(?:不要|别)记(?:下|住)?${THAT_DREAM})${SOFT}$`,
);
/** Whoever names a dream is brief. */
const LONGEST = 24;
const DELETE_ABOUT = new RegExp(`^${AWAY}(.{2,12}?)(?:的)?那个梦${SOFT}$`);
const DELETE_SURELY = "确定删掉这个梦";
/** "Delete all my dreams". */
const CLEAR = /^(?!.*(?:梦[到见着里中]|[别不没莫]))(?:.*(?:所有|全|都).*梦|.*梦.*(?:全|都)).*(?:删|清)|^清空.*梦/;
const KEEP = /^留着这个梦$/;
const TELL = new RegExp(`^${READ}我?${THAT_DREAM}(?:给我听|听听)?${SOFT}$`);
const ADD = /^给刚记的梦补上[：:]\s*([\s\S]+)$/;
const CORRECT = /^把刚记的梦里的(.+?)改成(.+)$/;
const REWRITE = /^(确定)?把刚记的梦改成[：:]\s*([\s\S]+)$/;

function readChange(message: string): DreamChange | null {
  const text = toSimplified(message.trim());
  const found = (pattern: RegExp, at = 1) => asWritten(message, pattern.exec(text)?.[at] ?? "");
  if (text === DELETE_SURELY) return { do: "delete", about: "", isSure: true };
  const isBrief = text.length <= LONGEST;
  if (isBrief && CLEAR.test(text)) return { do: "clear" };
  if (isBrief && DELETE.test(text)) return { do: "delete", about: "", isSure: false };
  if (DELETE_ABOUT.test(text)) return { do: "delete", about: found(DELETE_ABOUT), isSure: false };
  if (KEEP.test(text)) return { do: "keep" };
  if (isBrief && TELL.test(text)) return { do: "tell" };
  if (ADD.test(text)) return { do: "add", text: found(ADD) };
  if (REWRITE.test(text)) return { do: "rewrite", text: found(REWRITE, 2), isSure: found(REWRITE) !== "" };
  return CORRECT.test(text) ? { do: "correct", from: found(CORRECT), to: found(CORRECT, 2) } : null;
}

/** "That one of the stairs, off with it": a dream that was kept, and none that is only now told. */
const NAMES_KEPT = /[这那的个存记]梦(?![到见着])/;
const GOES = /(?<![别不没]|不要)(?:[删抹扔丢]|去掉|不要了)/;
/** The diary's dream that somebody names, the likeliest first. */
export const findNamed = (message: string): DreamEntry | undefined => aboutTheSame(message, ownDreams(), A_WORD)[0];

function readNamedAway(message: string): DreamChange | null {
  const isMeant = message.length <= LONGEST && NAMES_KEPT.test(toSimplified(message));
  const dream = isMeant && GOES.test(toSimplified(message)) ? findNamed(message) : undefined;
  return dream ? { id: dream.id, do: "delete", about: "", isSure: false } : null;
}

/** What a message asks to do with a dream that was noted; null for all others. */
export function readDreamChange(message: string): DreamChange | null {
  const [address = "", id] = ADDRESS.exec(message) ?? [];
  const change = readChange(message.slice(address.length));
  return change ? { ...change, id } : readNamedAway(message);
}

const ANEW = /^(?:不对[\s，,]*)?改成[：:\s]*(?!放|播|提醒|每[天晚])(.{6,})$/;
const READ_IT = new RegExp(`^(?:你|给我)*${READ}(?:我)*(?:听听?)?${SOFT}$`);
const MEANING =
  /^(?:不是[，,\s]*)?(?:我是?[说问])?(?:[这那它]个?)?(?:梦)?(?:[是有]|到底|代表|说明)*(?:(?:什么|啥)(?:意思|讲究|说法)|好不好|好还是坏|吉不吉利)[啊呀呢吗嘛？?\s]*$/;

const DRAW = /^(?:[给帮]我|把|它|[这那]?个?梦)*画(?:出来|一?[张幅个]|一下)+[吧啊呀]*(?:[\s，,]*让?我?看看)?$/;
/** The card of a question: its message is the dream that would go, or the words that would take its place. */
export const FORGET_DREAM = "forget_dream";
export const REWRITE_DREAM = "rewrite_dream";

export const HAS_REMOVED = "好，从梦境日记里删掉了。";
const OF_SEVERAL = /几个|哪些|第.{1,2}个|都有|所有|全部/;

/** The dream that somebody names, or the one just shown, or the one last noted. */
function findSpokenOf(message: string, { payload }: LastAnswer): DreamEntry | undefined {
  const own = ownDreams();
  const source = payload && "source" in payload ? payload.source : undefined;
  return aboutTheSame(message, own, A_SIGN)[0] ?? own.find(({ id }) => sourceOf(id) === source) ?? own[0];
}

/** In whatever words somebody wants a dream gone, back, other, longer or read out. */
function hearDreamWish(message: string, last: LastAnswer): string | null {
  const { said, isLatest } = last;
  const text = toSimplified(message);
  if (CLEAR.test(text)) return null;
  const isOfDream = /梦/.test(text);
  // "Away with it", while a sound plays, is about the sound.
  if (!isOfDream && isMixOn() && ears?.sound.hearSound(text)) return null;
  const wish = ears?.after.hearAfterKept(message, isLatest || isOfDream);
  if (!wish || !(isLatest || isOfDream || wish === "forget")) return null;
  if (wish === "restore") {
    const removed = said === HAS_REMOVED ? lastRemovedDream.get() : undefined;
    return removed ? `记梦：${removed}` : null;
  }
  const dream = findSpokenOf(message, last);
  if (!dream) return null;
  const ofDream = (words: string) => `${sourceOf(dream.id)}：${words}`;
  if (wish === "forget") return ofDream("删掉刚记的梦");
  if (wish === "tell") return OF_SEVERAL.test(text) ? "打开梦境日记" : ofDream("念念刚记的梦");
  if (wish === "correct") {
    const words = readInstead(dream.text, message);
    return words && ofDream(`把刚记的梦里的${words.from}改成${words.to}`);
  }
  const more = ears?.after.readAddition(message);
  return more ? ofDream(`给刚记的梦补上：${more}`) : null;
}

/** What is wanted of the dream that a card shows. */
const ofShown = (source: string | undefined, wish: string): string => (source ? `${source}：${wish}` : wish);

type Question = Extract<AgentPayload, { kind: "action" }>;

/** What somebody says to the question whether a dream is to go, or to be replaced. */
function answerQuestion(message: string, { action, message: next, source }: Question): string | null {
  const isRewriting = action === REWRITE_DREAM;
  const yes = isRewriting ? `确定把刚记的梦改成：${next}` : DELETE_SURELY;
  const wish = isRewriting ? null : ears?.after.hearAfterKept(message, false);
  const consent = readConsent(message, isRewriting ? "改" : "[删去]掉?");
  if (consent === "yes" || (!consent && wish === "forget")) return ofShown(source, yes);
  return consent === "no" || wish === "restore" ? ofShown(source, "留着这个梦") : null;
}

/** Follows a dream that was just noted, changed, or asked about: "add that she wore red", "read it to me", "what does it mean". */
export const dreamGoesOn: GoesOn = (message, last) => {
  const { payload, isLatest } = last;
  if (payload?.kind === "action" && [FORGET_DREAM, REWRITE_DREAM].includes(payload.action))
    return isLatest ? answerQuestion(message, payload) : null;
  if (payload && payload.kind !== "text") return hearDreamWish(message, last);
  const text = toSimplified(message.trim());
  const isMeant = isLatest || /梦|[记存](?:下?的|了)/.test(text);
  if (isMeant && READ_IT.test(text)) return ofShown(payload?.source, "念念刚记的梦");
  if (isMeant && MEANING.test(text)) return "帮我解梦";
  const markdown = payload?.markdown ?? "";
  const shown = toSimplified(/\*\*([\s\S]+)\*\*/.exec(markdown)?.[1] ?? markdown);
  if (!shown || !isMeant) return hearDreamWish(message, last);
  const wrong = isLatest || !/要/.test(text) ? readInstead(shown, message) : null;
  if (wrong) return ofShown(payload?.source, `把刚记的梦里的${wrong.from}改成${wrong.to}`);
  if (DRAW.test(text)) return "生成插画";
  const [, anew] = ANEW.exec(text) ?? [];
  return anew ? ofShown(payload?.source, `把刚记的梦改成：${asWritten(message, anew)}`) : hearDreamWish(message, last);
};
