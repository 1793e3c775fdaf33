import { expect, it, vi } from "vitest";
import { getDailyTasks, setDailyTasks } from "@/features/user/energy/dailyTasks";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { taskTonightTool } from "./tonightTool";

async function ask(text: string) {
  const { summary, payload } = (await taskTonightTool.run({ ...taskTonightTool.request.read?.(text), text })) ?? {};
  return { summary, items: payload?.kind === "tasks" ? payload.items : [] };
}
const isDone = (ids: readonly string[]) =>
  setDailyTasks(
    getDailyTasks().map((task) => ({ ...task, completedCount: ids.includes(task.id) ? task.dailyLimit : 0 })),
  );

it("tells what is left of the evening", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-09T21:00:00+08:00") });
  const { summary, items } = await ask("今晚还有啥没做完");
  expect(summary).toBe("今晚建议完成 3 件事，做完可以领能量。");
  const [first = "", ...others] = items.map(({ id }) => id);
  isDone([first]);
  expect(await ask("今晚还有啥没做完")).toMatchObject({
    summary: "今晚这 3 件，还差 2 件。",
    items: [{ hint: "今天做完了" }, {}, {}],
  });
  isDone([first, ...others]);
  expect((await ask("今天的任务做完了没 想攒能量")).summary).toBe("今晚这几件都做完了。");
});

it("tells how energy is earned, and sends nobody to bed for it", async () => {
  isDone([]);
  const { summary, items } = await ask("能量怎么攒啊");
  expect(items.slice(0, 2)).toMatchObject([{ name: "早睡打卡", energyReward: 20 }, { energyReward: 15 }]);
  expect(summary).toContain("「晨间打卡」给得最多，12 点");
  setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
  expect((await ask("能量怎么攒啊")).items.map(({ id }) => id)).not.toContain("early_sleep");
});
