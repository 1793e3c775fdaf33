import { toSimplified } from "@/core/simplified";
import type { AgentTool, TaskItem, ToolAnswer } from "@/features/talk/agent/agentTypes";
import { said, whole } from "@/features/talk/agent/requests/phrases";
import { getDailyTasks } from "@/features/user/energy/dailyTasks";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { getTonightRecommendations, isOffered } from "./taskRecommender";
import { getTaskUIStates } from "./taskViews";
import { HOME_TASK_IDS, type HomeTaskId } from "./types";

const SOURCE = "任务推荐引擎";
const CHIPS = ["帮我开始呼吸练习", "放雨声", "有什么助眠好物"];

/** "What brings most energy" asks for the ways to it, "which tasks are left today for my energy" for the tasks. */
const asksForEnergy = (text: string): boolean => {
  const words = toSimplified(text);
  return /能[量亮]/.test(words) && !/今[天晚夜日儿朝]/.test(words);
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
  const ids = HOME_TASK_IDS.filter(
    (id) => isOffered(id) && !(id === "early_sleep" && planBlocksNow("earlyBedAchievements")),
  );
  const all = await toItems(ids.map((id) => ({ id })));
  all.sort(({ item: one }, { item: other }) => (other.energyReward ?? 0) - (one.energyReward ?? 0));
  // Nobody is sent to bed for energy, nor to a device that isn't there.
  const now = getTonightRecommendations(HOME_TASK_IDS.length).filter(({ id }) => id !== "early_sleep");
  const best = all.find(({ item, isDone }) => !isDone && now.some(({ id }) => id === item.id))?.item;
  const most = best
    ? `现在能做的里面，「${best.name}」给得最多，${best.energyReward} 点。`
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
    ),
    read: (text) => (asksForEnergy(text) ? { query: "energy" } : {}),
  },
  wording: "rewritten",
  async run({ query }) {
    if (query === "energy") return tellEnergy();
    const all = await toItems(getTonightRecommendations());
    const left = all.filter(({ isDone }) => !isDone).length;
    const summary =
      left === all.length
        ? `今晚建议完成 ${left} 件事，做完可以领能量。`
        : left
          ? `今晚这 ${all.length} 件，还差 ${left} 件。`
          : "今晚这几件都做完了。";
    return {
      summary,
      payload: {
        kind: "tasks",
        title: "今夜推荐",
        intro: "根据昨夜睡眠和设备状态，Velmo为你挑了这些：",
        items: all.map(({ item }) => item),
        source: SOURCE,
      },
      followUpChips: CHIPS,
    };
  },
};
