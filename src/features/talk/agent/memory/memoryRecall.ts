import { cutText } from "@/core/cutText";
import { eveningDay } from "@/core/days";
import { endsOf, plainText } from "@/core/plainText";
import { isMemoryActive, listMemoriesForUi } from "@/features/mind/memory/memoryOperations";
import { loadMemoryStore } from "@/features/mind/memory/memoryStore";
import { A_WORD, aboutTheSame, findNearest } from "@/features/mind/memory/sameMatter";
import { tellMemory } from "@/features/mind/memory/toldOn";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { KIND_LABELS } from "@/features/mind/memory/ui/memoryLabels";
import { asksSomething } from "@/features/mind/velmo/content/whatIsMeant";
import { isMereTalk } from "@/features/mind/velmo/said/moment";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import type { AgentPayload, AgentTool, ToolAnswer } from "../agentTypes";
import { problem } from "../nights/nightTables";
import { said, whole } from "../requests/phrases";
import { asksAfterKept, asksAfterTold, chooseMeant, findAskedAfter, namesKept } from "./askedAfter";
import { asksIfKept, hearAfterKept } from "./hearAfter";
import { memoryGoesOn, SAID_SINCE } from "./memoryGoesOn";
import { findNamed } from "./namedMemories";
import { READ_THOSE, SHOW_NOTES, WHAT_SHE_NOTED } from "./showNotes";

const SHOWN = 12;
const LONGEST = 60;

function toRow(memory: MemoryEntry): string[] {
  const { kind, text, createdAt } = memory;
  const made = new Date(createdAt);
  const date = Number.isNaN(made.getTime()) ? "" : `${made.getMonth() + 1}/${made.getDate()}`;
  const short = text.length > 36 ? `${text.slice(0, 36)}…` : text;
  return [KIND_LABELS[kind] ?? kind, short, date, isMemoryActive(memory) ? "可参考" : "暂停参考"];
}

const asksForMemories = said(
  "你记得|你还记得|记得(?:我|哪些事)?什么|Velmo记得|(?:我|Velmo)的记忆|记忆列表",
  "列出 … 记忆",
);

const ASKS_FOR_ALL =
  /哪些|[些点][啥什么]|[记知晓了](?:得|道|着|解)*(?:了|我)*多少|几条|都(?:知道|晓得|记|存)|记得(?:我|的)?(?:啥|什么)[\s\p{P}]*$|记得的|列(?:出|一下|给)|念/u;
const ASKS = /[吗呢?？]|什么|啥|来着|记得/;
const ASKS_NAME = /我(?:是谁|谁|叫(?!你)|姓|的?名)/;
const OWN_NAME = /我(?:的?(?:全|小|大|真)?名字?|叫|姓)|[叫喊称]我/;
const OTHERS =
  "[爸妈爹娘爷奶公婆姥姨姑舅叔伯哥姐弟妹儿女娃孩孙狗猫]|老[公婆伴板]|先生|太太|媳妇|丈夫|妻子|对象|男友|女友|宝宝|闺女|[室舍朋]友|同[事学]|领导";
const NAMES_OTHERS = new RegExp(`${OTHERS}|谁|哪个|家|他|她`);
const OF_OTHERS = new RegExp(`^我(?:们|家|的)*(?:外|男|女)?(?:${OTHERS})`);
const HAD_NOTED = "我?(?:刚才?|刚刚|今天|头先)?[让叫]你(?:帮我)?记(?:[住下着得低])?";
const DOES = "[买带拿取交还送]";
/** "What did I have you note?", "what did I tell you that I must buy?" */
const LAST_KEPT = `${HAD_NOTED}(?:要?${DOES})?了?(?:些?什么|啥|咩|乜嘢?|哪[些几][件条个]?)事?(?:来着|呀|啊)?`;
/** "Read me all that I had you note." */
const READ_OUT = `把?${HAD_NOTED}的[^，,。]{0,5}[念读讲列][^，,。]{0,5}`;
/** "What do I have to do tomorrow?" */
const WHICH = "(?:都|还)?有(?:哪些|什么|啥|几件)事(?:儿|情)?";
const TO_DO = "[要得]?(?:去|做|办|干)+";
const ERRANDS = `(?:我?(?:[今明后]天|明儿|这周)${WHICH}(?:${TO_DO})?|我${WHICH}${TO_DO})(?:来着|呀|啊)?`;
const asksOutright = whole(LAST_KEPT, READ_OUT, READ_THOSE, ERRANDS, WHAT_SHE_NOTED, SHOW_NOTES);
/** "Do you still know that thing I had you note?", "read out all that I had you note": none is named. */
const asksForLast = new RegExp(`^${WHAT_SHE_NOTED}$|${LAST_KEPT}|${HAD_NOTED}的(?:都|全|[^，,。]{0,5}(?:事|东西))`);
const asksForErrands = new RegExp(`^(?:${ERRANDS})[\\p{P}\\s]*$`, "u");
const IS_ERRAND =
  /[今明后][天儿早晚]|下?周[一二三四五六日天末]|下周|星期|礼拜|\d[月号日]|[要得该][去买交取拿还寄]|复[诊查]|开会|面试|考试|打电话|^[去买交取拿还寄]/;
const IS_HABIT = /每[天晚周]|总是?|一般|喜欢|过敏/;
const NOT_FOUND = "这件事我没找着。等连上网，再问我一次。";
const MOST = 3;
const MOST_NOTED = 8;
const quote = (texts: readonly string[], most = MOST) =>
  texts
    .slice(0, most)
    .map((text) => `「${cutText(text, LONGEST)}」`)
    .join("、");

const answer = (summary: string, payload: AgentPayload = { kind: "action", action: "recall" }): ToolAnswer => ({
  summary,
  payload,
  followUpChips: ["Velmo记得什么"],
});

/** What stands in the text goes to the AI with the next message, and what stands on the card doesn't. */
const tell = (opening: string, told: readonly MemoryEntry[], words: string): ToolAnswer =>
  told.every((memory) => isMemoryActive(memory))
    ? answer(`${opening}${words}。`)
    : answer("这件事我记着，写在下面了。", { kind: "text", markdown: words });

const ownWords = (kept: readonly MemoryEntry[]) => kept.filter(({ source }) => source === "user");

/** "What did I just have you note?" is one thing. */
const ASKS_FOR_ONE = /刚(?!.*都)/;
const WHAT_TO_DO = new RegExp(`${HAD_NOTED}要?(${DOES})`);
/** What was noted last, or all of that day and its evening: who names none of it may mean each. */
function tellLatest(question: string, kept: readonly MemoryEntry[]): ToolAnswer | null {
  const [, does = ""] = WHAT_TO_DO.exec(question) ?? [];
  const own = ownWords(kept);
  const named = own.filter(({ text }) => plainText(text).includes(does));
  const [last, ...others] = named.length ? named : own;
  if (!last) return null;
  const dayOf = ({ createdAt }: MemoryEntry) => eveningDay(new Date(createdAt).getTime());
  const sameDay = ASKS_FOR_ONE.test(question) ? [] : others.filter((memory) => dayOf(memory) === dayOf(last));
  const latest = [last, ...sameDay].slice(0, MOST_NOTED);
  return tell("最近记下的是", latest, quote(latest.map(tellMemory), MOST_NOTED));
}

/** What the user has to do, as far as he had it noted. */
function tellErrands(kept: readonly MemoryEntry[]): ToolAnswer {
  const errands = ownWords(kept).filter(
    ({ kind, text }) => kind === "commitment" || (IS_ERRAND.test(plainText(text)) && !IS_HABIT.test(plainText(text))),
  );
  return errands.length
    ? tell("你让我记着：", errands, quote(errands.map(tellMemory), MOST_NOTED))
    : { ...answer("你没让我记过要办的事。想记，说「帮我记一下」，后面接上那件事。"), followUpChips: ["今晚任务"] };
}

/** "What was I to do on Saturday?": his sister comes then. */
const ASKS_FOR_PLAN = /[干做办](?:嘛|吗|啥|什么|咩)|(?:什么|啥)事|安排/;
/** What was told, and not what Velmo has found in his nights. Who asks of himself means nobody else's name or birthday. */
function factsFor(question: string, kept: readonly MemoryEntry[]): MemoryEntry[] {
  const asked = plainText(question);
  const isOfHimself = /我|俺/.test(asked) && !NAMES_OTHERS.test(asked) && !ASKS_FOR_PLAN.test(asked);
  return kept.filter(({ kind, text }) => kind !== "pattern" && !(isOfHimself && OF_OTHERS.test(plainText(text))));
}

const keptByUser = () => ownWords(listMemoriesForUi().filter(({ pending }) => !pending));

/** A message, and each end of it by itself: "How sweet. What was I to do on Saturday?" */
const partsOf = (message: string): string[] => [message, ...endsOf(message)];

/** What of a message asks for something that he once had Velmo keep, or whether she has it. "马走日，记住没" asks for nothing. */
const findQuestion = (message: string): string | undefined =>
  partsOf(message).find(
    (part) =>
      asksAfterKept(part, factsFor(part, keptByUser())) ||
      (asksIfKept(part) && findNamed(part, keptByUser()).length > 0),
  );
export const asksForKept = (message: string): boolean => findQuestion(message) !== undefined;

/** One memory, or the few that may be meant. */
const tellMeant = (known: readonly MemoryEntry[]): ToolAnswer =>
  known.length > 1
    ? tell("我记着这几件，是哪一件？", known, quote(known.map(tellMemory)))
    : tell("我记着：", known, quote(known.map(tellMemory)));

/** The least that a question shares with what it asks after: "mum", "the day after tomorrow". */
const SHARED = 0.25;
const tellFew = (known: readonly MemoryEntry[]) => `我记着的有：${quote(known.map(tellMemory))}。`;

/** What Velmo knows by herself of what somebody asks after, while nobody else can answer; null when that is nothing. */
export function tellWithoutNetwork(message: string): string | null {
  const parts = partsOf(message);
  if (parts.some((part) => ASKS_HER_NAME.test(plainText(part)))) return null;
  const factsOf = (part: string) => factsFor(part, keptByUser()).filter((memory) => isMemoryActive(memory));
  for (const part of parts) {
    const known = findAskedAfter(part, factsOf(part));
    if (known.length) return tellMeant(known).summary;
    const near = findAskedAfter(part, factsOf(part), SHARED);
    if (near.length) return tellFew(near);
  }
  const question = parts.find((part) => asksAfterTold(part) && !isMereTalk([part]));
  const active = question ? factsOf(question) : [];
  if (!active.length) return null;
  // "What am I allergic to" shares no word with "no penicillin for me": he finds it himself among a few.
  return active.length <= MOST ? tellFew(active) : NOT_FOUND;
}

const WANTS_ADVICE = /[片颗粒能该可]|最多|[怎咋]么?[办整]|[吗么嘛不]\s*[?？]?$|(\S)不\1/;
/** "What mustn't I eat" is answered by his allergy. Whether he may take a pill is for a doctor, whatever he had noted. */
export const isAnsweredByKept = (question: string): boolean =>
  asksSomething(plainText(question)) && !WANTS_ADVICE.test(plainText(question).replace(/什么/g, "啥"));

const ASKS_HER_NAME = /^(?!.*我).{0,6}[你您](?:叫|是|姓)(?:什么|啥|谁|名)|[你您]的?名字/;

/** Whether the AI is to answer who asks after something that he told: it gets all that was kept, and knows that a wife is a spouse. */
export function isRecalledByAi(question: string): boolean {
  const asked = plainText(question);
  if ([ASKS_FOR_ALL, ASKS_HER_NAME, ASKS_NAME, asksForLast, asksForErrands].some((other) => other.test(asked)))
    return false;
  if (asksIfKept(question)) return false;
  const facts = factsFor(question, keptByUser());
  return facts.length > 0 && facts.every((memory) => isMemoryActive(memory)) && !namesKept(question, facts);
}

/** What the user has said since of a memory that may have changed with it: "the doctor gave me another pill". */
function saidSince(known: readonly MemoryEntry[], told: readonly string[]): string {
  const texts = known.map(({ text }) => text);
  const kept = told.findIndex((message) => texts.some((text) => message.includes(text)));
  const changes = told
    .slice(0, kept < 0 ? undefined : kept)
    .filter((message) => message.length <= LONGEST && hearAfterKept(message, false) === "correct");
  const [change] = changes.filter((text) => texts.some((memory) => findNearest(memory, [{ text }]).length > 0));
  return change && !texts.some((text) => text.includes(change)) ? `${SAID_SINCE}「${change}」。` : "";
}

/** What Velmo knows of the one matter that is asked after, or else the user's own words about it. */
async function tellMatter(
  question: string,
  kept: readonly MemoryEntry[],
  told: readonly string[],
): Promise<ToolAnswer> {
  if (ASKS_HER_NAME.test(plainText(question))) return answer("我叫Velmo。");
  const asksName = ASKS_NAME.test(plainText(question));
  const facts = factsFor(question, kept);
  const known = asksName
    ? facts.filter(({ text }) => OWN_NAME.test(plainText(text))).slice(0, 1)
    : chooseMeant(findNearest(question, facts));
  if (known.length) {
    const answered = tellMeant(known);
    return { ...answered, summary: answered.summary + saidSince(known, told) };
  }
  const nickname = (await loadSleepPersona())?.nickname.trim();
  if (nickname && asksName) return answer(`你叫${nickname}。`);
  const said = aboutTheSame(
    question,
    told.filter((text) => !ASKS.test(plainText(text))).map((text) => ({ text })),
    A_WORD,
  );
  if (said.length) return answer(`你在这儿说过：${quote(said.map(({ text }) => text))}。`);
  // "Birthday" is made of two common characters: too little to be sure, and too much to say that nothing is known.
  const near = chooseMeant(findNearest(question, facts, SHARED), SHARED);
  return near.length
    ? tell("我记着的有：", near, quote(near.map(tellMemory)))
    : answer("这件事我没记着。再告诉我一遍，开头加上「记住」，我就留着。");
}

export const memoryRecallTool: AgentTool = {
  id: "memory.recall",
  request: {
    labels: ["recall"],
    finds: (text) => (asksForMemories(text) && !/别记|不要记|忘记|删掉/.test(text)) || asksOutright.test(text),
    plainly: whole(
      "还?记得(?:我(?:什么|哪些事)?)?(?:什么|哪些事|吗)",
      "(?:列出|查看|打开)(?:Velmo|我)的记忆",
      LAST_KEPT,
      READ_OUT,
      READ_THOSE,
      ERRANDS,
      WHAT_SHE_NOTED,
      SHOW_NOTES,
    ),
  },
  wording: "exact",
  goesOn: memoryGoesOn,
  async run({ heardAs, text = "", told = [] }) {
    await loadMemoryStore();
    const memories = listMemoriesForUi();
    const kept = memories.filter(({ pending }) => !pending);
    const asked = plainText(text);
    const latest = asksForLast.test(asked) && tellLatest(asked, kept);
    if (latest) return latest;
    if (asksForErrands.test(asked)) return tellErrands(kept);
    if (heardAs && (!ASKS_FOR_ALL.test(asked) || asksForKept(text)))
      return tellMatter(findQuestion(text) ?? text, kept, told);
    if (!kept.length) {
      return problem(
        "还没有沉淀下来的记忆。你可以说「记住：我睡前喜欢听雨声」。",
        "暂无长期记忆",
        "聊天时说「记住…」，或白天留便签",
        ["记住：我睡前喜欢听雨声", "昨晚怎么样"],
      );
    }
    const rows = kept.slice(0, SHOWN).map(toRow);
    return {
      summary: `有 ${kept.length} 条长期记忆和 ${memories.length - kept.length} 条待交付便签。这里显示最近 ${rows.length} 条长期记忆，完整列表可在「Velmo记得」查看。`,
      payload: {
        kind: "table",
        title: "Velmo记得",
        columns: ["类型", "内容", "时间", "状态"],
        rows,
        source: "长期记忆库",
      },
      followUpChips: ["睡眠报告", "我是什么睡眠类型", "今晚帮我安排"],
    };
  },
};
