import { toSimplified } from "@/core/simplified";
import { localClock } from "@/core/time";
import { getLastNight } from "@/features/nights/sleep/lastNight";
import { isMixOn } from "@/features/sound/sound";
import type { AgentTool, AgentToolArgs, TaskItem, ToolAnswer } from "@/features/talk/agent/agentTypes";
import { readNumber } from "@/features/talk/agent/requests/numbers";
import { bare, goesOnWith, said, whole } from "@/features/talk/agent/requests/phrases";
import { getDailyTasks } from "@/features/user/energy/dailyTasks";
import { energyAccount } from "@/features/user/energy/energyStore";
import { openPage } from "@/ui/pages";
import { getTonightRecommendations, isOffered, TONIGHT_TASK_COUNT } from "./taskRecommender";
import { getTaskUIStates } from "./taskViews";
import { HOME_TASK_IDS, type HomeTaskId } from "./types";

const SOURCE = "任务推荐引擎";
const CHIPS = ["帮我开始呼吸练习", "放雨声", "有什么助眠好物"];

/** "What brings most energy" asks for the ways to it, "which tasks are left today for my energy" for the tasks. */
const asksForEnergy = (text: string): boolean => {
  const words = toSimplified(text);
  return /能[量亮]/.test(words) && !/今[天晚夜日儿朝]/.test(words);
};

const ASKS_BALANCE =
  /(?:我|还|现在)[^，,。]{0,4}(?:有|剩)(?:了)?多少(?:点)?能量|能量(?:还)?(?:有|剩)(?:下)?多少|能量余额/;
const ASKS_MEANING = /能量(?:是|有)(?:个)?(?:啥|什么|干[嘛吗]的|干什么)/;

/** What the message after the tasks asks for, in full. */
const DONE = "今晚任务做完几件了";
const OTHERS = "今晚换别的任务";

function readQuery(text: string): AgentToolArgs {
  const words = toSimplified(text);
  if (words === DONE) return { query: "done" };
  if (words === OTHERS) return { query: "others" };
  if (ASKS_BALANCE.test(words)) return { query: "balance" };
  if (ASKS_MEANING.test(words)) return { query: "meaning" };
  return asksForEnergy(text) ? { query: "energy" } : {};
}

async function tellBalance(): Promise<ToolAnswer> {
  const { balance } = await energyAccount.load();
  return {
    summary: `你现在有 ${Math.round(balance)} 点能量。`,
    payload: { kind: "action", action: "energy" },
    followUpChips: ["能量怎么攒", "打开商城"],
  };
}

const tellMeaning = (): ToolAnswer => ({
  summary: "做完睡前的小事，会攒下一点能量，能在商城里换东西。不想要，不理它就行。",
  payload: { kind: "action", action: "energy" },
});

/** What to say for each task, to begin with it. */
const BEGINS: Readonly<Partial<Record<string, string>>> = {
  morning_report_checkin: "30秒打卡",
  early_sleep: "开始睡眠监测",
  ring_sync: "打开我的设备",
  breathing: "做呼吸练习",
  meditation: "冥想引导",
  dream_record: "记梦",
  sound_listen: "放点助眠音",
};
const PICKS =
  /^(?:那?就?|先|我)*(?:做|来|开始)?(?:第([一二三四五六七八]|\d)|头一)[个件项样](?:任务)?(?:先)?(?:来|做|开始)?(?:吧|呗)?$/;

const THAT_ONE = "(?:(?:第[一二三四五六七八\\d]|头一|这|那)[个件项样])";
const SAYS_DONE = whole(`(?:我)?(?:${THAT_ONE}|任务|都)(?:任务)?(?:我)?(?:都|已经|刚)*(?:做完|做好|完成|搞定|弄完)了?`);
const DECLINES = whole(`${THAT_ONE}(?:任务)?(?:我)?(?:(?:不想|不要|懒得)做?|不做|做不了)了?`);
const WANTS_OTHERS = whole(
  "(?:都)?(?:不想做)?(?:给我)?(?:换|有)(?:成|一?[批个些]|几[个样件]|点)?(?:别的|其他的?)(?:任务)?[吗没]?",
);

/** "The first one, then", "I don't like the second one", said to the tasks that were just shown. */
const goesOnFromTasks = goesOnWith(/任务/, (message, { payload }) => {
  const words = bare(message);
  if (payload?.kind !== "tasks") return null;
  if (SAYS_DONE.test(words)) return DONE;
  // With a sound in the room, "another one" is said to the sound.
  if (DECLINES.test(words) || (WANTS_OTHERS.test(words) && !isMixOn())) return OTHERS;
  const picked = PICKS.exec(words);
  if (!picked) return null;
  const { id = "" } = payload.items[readNumber(picked[1] ?? "一") - 1] ?? {};
  return BEGINS[id] ?? null;
});

/** Opens the page on which a ring brings its nights. */
export const taskStartTool: AgentTool = {
  id: "task.start",
  before: "sound.play",
  request: {
    finds: (text) => text.includes("我的设备"),
    plainly: whole("打开我的设备"),
  },
  wording: "exact",
  run: async () => ({
    summary: "好，打开「我的设备」了。",
    payload: { kind: "action", action: "open_task" },
    open: () => openPage("devices"),
  }),
};

/** Tasks as the card shows them; what is done says so in place of its hint. */
async function toItems(proposed: readonly { id: HomeTaskId; hint?: string }[]) {
  const tasks = new Map(getDailyTasks().map((task) => [task.id, task]));
  const states = await getTaskUIStates(proposed.map(({ id }) => id));
  return proposed.map(({ id, hint }) => {
    const task = tasks.get(id);
    const { status } = states.get(id) ?? {};
    const isDone = status === "done" || status === "claimable";
    const told = status === "claimable" ? "做完了，能量等你去钱包领" : isDone ? "今天做完了" : hint;
    const item: TaskItem = { id, name: task?.name ?? id, hint: told, energyReward: task?.reward };
    return { item, isDone, about: task?.description };
  });
}

/** All that brings energy by itself, the most first. */
async function tellEnergy(): Promise<ToolAnswer> {
  const ids = HOME_TASK_IDS.filter(isOffered);
  const all = await toItems(ids.map((id) => ({ id })));
  all.sort(({ item: one }, { item: other }) => (other.energyReward ?? 0) - (one.energyReward ?? 0));
  // Nobody is sent to bed for energy, nor to a device that isn't there.
  const now = getTonightRecommendations(HOME_TASK_IDS.length).filter(({ id }) => id !== "early_sleep");
  const best = all.find(({ item, isDone }) => !isDone && now.some(({ id }) => id === item.id))?.item;
  const more = all.filter(({ item, isDone }) => !isDone && (item.energyReward ?? 0) > (best?.energyReward ?? 0));
  const isForBed = more.some(({ item }) => item.id === "early_sleep");
  const others = isForBed
    ? "「早睡打卡」更多，不过睡觉的事我不催。"
    : more.length
      ? "更多的那几样，这会儿还做不了。"
      : "";
  const most = best
    ? `现在能做的里面，「${best.name}」给得最多，${best.energyReward} 点。${others}`
    : "现在能做的都做完了，明天又有新的。";
  return {
    summary: `做任务就有能量，做完到能量钱包里领。${most}`,
    payload: {
      kind: "tasks",
      title: "怎么攒能量",
      items: all.map(({ item, about }) => ({ ...item, hint: item.hint ?? about })),
      source: SOURCE,
    },
    followUpChips: CHIPS,
  };
}

/** An early night is over at eleven: whoever asks later is told of what he can still do. */
function proposeTonight() {
  const { hour } = localClock();
  const isTooLate = hour >= 23 || hour < 5;
  return getTonightRecommendations(HOME_TASK_IDS.length).filter(({ id }) => !(isTooLate && id === "early_sleep"));
}

function tellTonight(query: string | undefined, count: number, left: number): string {
  if (query === "others") return count ? "不想做就放着。换这几样也行。" : "别的这会儿没有了。不想做就放着。";
  if (!left) return "今晚这几件都做完了。";
  if (left < count) return `今晚这 ${count} 件，还差 ${left} 件。`;
  return query === "done"
    ? "我这儿还没记到。在我这里做的，做完会自己打勾。"
    : `今晚建议完成 ${left} 件事，做完可以领能量。`;
}

/** What to do this evening, and what it brings. */
export const taskTonightTool: AgentTool = {
  id: "task.tonight",
  before: "sound.play",
  request: {
    labels: ["tasks"],
    finds: said("今晚|今夜 … 安排|做什么|任务|计划", "帮我安排", "今夜推荐", "安排|规划 … 今晚|今夜|睡前"),
    plainly: whole(
      "(?:今晚)?(?:帮我)?(?:安排|规划)(?:一下)?(?:今晚|今夜|睡前)?的?(?:任务|活动)?\\s*[吗吧]?",
      "今[晚夜](?:的|有什么|有哪些)?任务(?:安排|推荐|是什么)?\\s*[吗吧]?",
      "今夜推荐\\s*[吗吧]?",
      DONE,
      OTHERS,
    ),
    read: readQuery,
  },
  wording: "rewritten",
  goesOn: goesOnFromTasks,
  async run({ query }) {
    if (query === "balance") return tellBalance();
    if (query === "meaning") return tellMeaning();
    if (query === "energy") return tellEnergy();
    const proposed = proposeTonight();
    const [from, until] = query === "others" ? [TONIGHT_TASK_COUNT, 2 * TONIGHT_TASK_COUNT] : [0, TONIGHT_TASK_COUNT];
    const all = await toItems(proposed.slice(from, until));
    const left = all.filter(({ isDone }) => !isDone).length;
    const summary = tellTonight(query, all.length, left);
    if (!all.length) return { summary, payload: { kind: "action", action: "tasks" } };
    return {
      summary,
      payload: {
        kind: "tasks",
        title: "今夜推荐",
        intro: `${getLastNight() ? "根据昨夜睡眠和设备状态，" : ""}Velmo为你挑了这些：`,
        items: all.map(({ item }) => item),
        source: SOURCE,
      },
      followUpChips: CHIPS,
    };
  },
};
