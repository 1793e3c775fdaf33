import type { AgentTool } from "@/features/talk/agent/agentTypes";
import { said, whole } from "@/features/talk/agent/requests/phrases";
import { getDailyTasks } from "@/features/user/energy/dailyTasks";
import { getTonightRecommendations } from "./taskRecommender";

/** What to do this evening, and what it brings. */
export const taskTonightTool: AgentTool = {
  id: "task.tonight",
  before: "sound.play",
  request: {
    finds: said("今晚|今夜 … 安排|做什么|任务|计划", "帮我安排", "今夜推荐", "安排|规划 … 今晚|今夜|睡前"),
    plainly: whole(
      "(?:今晚)?(?:帮我)?(?:安排|规划)(?:一下)?(?:今晚|今夜|睡前)?的?(?:任务|活动)?\\s*[吗吧]?",
      "今[晚夜](?:的|有什么|有哪些)?任务(?:安排|推荐|是什么)?\\s*[吗吧]?",
      "今夜推荐\\s*[吗吧]?",
    ),
  },
  wording: "rewritten",
  async run() {
    const tasks = new Map(getDailyTasks().map((task) => [task.id, task]));
    const items = getTonightRecommendations().map(({ id, hint }) => {
      const task = tasks.get(id);
      return { id, name: task?.name ?? id, hint, energyReward: task?.reward };
    });
    return {
      summary: `今晚建议完成 ${items.length} 件事，做完可以领能量。`,
      payload: {
        kind: "tasks",
        title: "今夜推荐",
        intro: "根据昨夜睡眠和设备状态，Velmo为你挑了这些：",
        items,
        source: "任务推荐引擎",
      },
      followUpChips: ["帮我开始呼吸练习", "放雨声", "有什么助眠好物"],
    };
  },
};
