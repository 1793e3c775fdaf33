/*
 * Runs the evening tool against the real recommender and task list, with only the clock, the
 * completed counts and the plan mode set by hand. The tests share this state and run in order: the
 * time set in the first holds until the last one moves it, and the plan mode switched on in the
 * third is put back in the fourth.
 */
import { expect, it, vi } from "vitest";
import { getDailyTasks, setDailyTasks } from "@/features/user/energy/dailyTasks";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { taskTonightTool } from "./tonightTool";

/**
 * Reads the query out of the words first, then runs the tool with it. An answer that carries no
 * task list gives an empty one.
 */
async function ask(text: string) {
  const { summary, payload } = (await taskTonightTool.run({ ...taskTonightTool.request.read?.(text), text })) ?? {};
  return { summary, items: payload?.kind === "tasks" ? payload.items : [] };
}
/**
 * Sets the state, despite its name: the given tasks go to their daily limit and all others back to
 * 0, so an empty list resets everything.
 */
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

it("goes on from the tasks", async () => {
  isDone([]);
  const { payload } = await taskTonightTool.run({});
  // An empty string stands for a message that the tool doesn't take as meant for it.
  const goOn = (message: string) =>
    taskTonightTool.goesOn?.(message, { toolId: taskTonightTool.id, asked: "今晚任务", payload, isLatest: true }) ?? "";
  const shown = (await ask("今晚任务")).items.map(({ id }) => id);
  for (const words of ["第二个不想做", "换成别的"]) {
    const { summary, items } = await ask(goOn(words));
    expect(summary).toBe("不想做就放着。换这几样也行。");
    expect(items.filter(({ id }) => shown.includes(id))).toEqual([]);
  }
  expect((await ask(goOn("第一个做完了"))).summary).toMatch("我这儿还没记到");
  // These share words with the accepted phrases but speak of something else, so they must not
  // bring the tasks back.
  for (const words of ["好的", "第二个孩子不想做作业", "做完了饭"]) expect(goOn(words), words).toBe("");
});

it("tells how energy is earned, and sends nobody to bed for it", async () => {
  isDone([]);
  const { summary, items } = await ask("能量怎么攒啊");
  // Early sleep heads the list with 20, yet the sentence names the check-in with 12: the advice
  // passes over early sleep and whatever can't be done at this hour.
  expect(items.slice(0, 2)).toMatchObject([{ name: "早睡打卡", energyReward: 20 }, { energyReward: 15 }]);
  expect(summary).toContain("「晨间打卡」给得最多，12 点");
  setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
  expect((await ask("能量怎么攒啊")).items.map(({ id }) => id)).not.toContain("early_sleep");
});

it("proposes no early night when it is late", async () => {
  vi.setSystemTime(new Date("2026-12-09T23:20:00+08:00"));
  setPlanModeForTests(PLAN_MODE_OFF);
  const { items } = await ask("今晚任务");
  // At 23:20 the check-in has closed and early sleep is left out. Sounds (14), breathing (10) and
  // meditation (5) remain, which fill the first page and leave nothing for "others".
  expect(items.map(({ id }) => id)).toEqual(["sound_listen", "breathing", "meditation"]);
  expect(await ask("今晚换别的任务")).toEqual({ summary: "别的这会儿没有了。不想做就放着。", items: [] });
});
