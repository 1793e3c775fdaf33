/*
 * Writes the talk agent's answers to three requests: going to the night school, advice for
 * tonight, and what tonight's class is about. Each function reads the current state, picks texts
 * for what is there or for its absence, and returns a summary, a payload and follow-up chips. The
 * plan mode and the build's entry switch decide which suggestions may appear.
 */
import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import type { ToolAnswer } from "@/features/talk/agent/agentTypes";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { isAnswerForAi } from "@/features/user/profile/personaForAi";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import { openPage } from "@/ui/pages";
import { resolveNightSchoolEntryDecision } from "./entry";
import { listRecipes, loadNightLabState } from "./lab/store";
import type { NightLabExperiment, SleepRecipe } from "./labTypes";
import { episodePreviewLine } from "./lessons/episode";
import { getChapterProgress, isTonightCompleted, loadNightSchoolState } from "./store/state";
import { buildTonightEpisodeSync } from "./store/tonight";
import { formatCountdown, getMsUntilNightSchoolOpen, isNightSchoolWindowOpen } from "./switches";

export async function answerDoor(): Promise<ToolAnswer> {
  const followUpChips = ["今晚讲什么", "睡眠连载进度"];
  // A toast from the entry decision means the user stays outside, so the answer is that text
  // alone, without an action or a page to open.
  const { toast } = await resolveNightSchoolEntryDecision(buildConsumptionSleepState().recentRecords);
  if (toast) return { summary: `${toast}。`, payload: { kind: "text", markdown: toast }, followUpChips };
  return {
    summary: "好，带你去Velmo夜校～",
    payload: { kind: "action", action: "open_night_school" },
    followUpChips,
    // Handed over as a callback: building the answer does not itself open the page.
    open: () => openPage("nightSchool"),
  };
}

const helps = ({ effectiveness }: SleepRecipe) => effectiveness === "effective" || effectiveness === "likely_effective";
/** The sleep programme sets the hours itself. */
const fitsPlan = ({ id }: SleepRecipe) =>
  !planBlocksNow("nightSchoolDefaultSchedule") || !id.includes(":fixed_bedtime:");

/** What to say while nothing was tried yet; only an open door can be gone through. */
const NOTHING_YET = NIGHT_SCHOOL_ENTRY_ENABLED
  ? {
      experiment: "你还没有完成过夜间实验，今晚可以先做一次种子实验。",
      recipe: "秘方书还在空白期，Velmo会从今晚开始帮你积累证据。",
      advice: "今晚建议：进入实验室，选择一个最像你的假设，做 60 秒动作后熄灯提交。",
      summary: "今晚先做一次Velmo夜间实验，明早开奖。",
    }
  : {
      experiment: "还没有可参考的夜间实验记录。",
      recipe: "还没有已验证的睡前方法。",
      advice: "今晚建议：先看看睡眠报告，或听一段助眠音。",
      summary: "可以先参考最近的睡眠报告。",
    };

/** An experiment in a sentence. Without a device's nights it names the user's own answer, and the AI reads along. */
function tellExperiment({
  dataSource,
  anomalyText,
  prescription,
  selectedHypothesisLabel,
}: NightLabExperiment): string {
  // Uses || so that an empty title also falls through to the hypothesis and then to the general
  // word.
  const tried = prescription?.title || selectedHypothesisLabel || "睡前变量";
  // A seed experiment's anomaly text is named only if the main concern may go to the AI;
  // experiments from other sources always name theirs.
  const isTold = dataSource !== "seed" || isAnswerForAi("mainConcern");
  return `最近实验：${isTold ? `${anomalyText} · ` : ""}${tried}`;
}

export async function adviseTonight(): Promise<ToolAnswer> {
  const experiment = (await loadNightLabState()).experiments.at(-1);
  // While the plan sets the schedule, an id such as onset:fixed_bedtime:x is dropped before the
  // choice, so it cannot come back as the fallback either.
  const recipes = (await listRecipes()).filter(fitsPlan);
  // The first recipe that helps wins, in the order of the list. If none does, the first remaining
  // one is used, and an empty list leads to the texts of NOTHING_YET.
  const recipe = recipes.find(helps) ?? recipes[0];
  const lines = [
    "**Velmo夜间实验室**",
    experiment ? tellExperiment(experiment) : NOTHING_YET.experiment,
    recipe ? `当前秘方：${recipe.title}（${recipe.successCount}/${recipe.trialCount} 次命中）` : NOTHING_YET.recipe,
    "",
    recipe ? `今晚建议：复用「${recipe.action}」，明早继续验证它是否稳定有效。` : NOTHING_YET.advice,
  ];
  // The chip that opens the night school is offered only where the entry is enabled, in line with
  // the texts of NOTHING_YET.
  return {
    summary: recipe ? `今晚先用你的秘方「${recipe.title}」。` : NOTHING_YET.summary,
    payload: { kind: "text", markdown: lines.join("\n"), source: "Velmo夜间实验室" },
    followUpChips: [...(NIGHT_SCHOOL_ENTRY_ENABLED ? ["打开夜校"] : []), "看睡眠报告", "我的秘方"],
  };
}

export async function tellTonightsClass(): Promise<ToolAnswer> {
  const [persona, state] = await Promise.all([loadSleepPersona(), loadNightSchoolState()]);
  const { recentRecords, lastRecord } = buildConsumptionSleepState();
  // The AI tells the class anew, and each concern has lessons of its own.
  const known = isAnswerForAi("mainConcern") ? persona : null;
  // Built by rules on the spot, without the cache, so the headline can differ from the polished
  // one stored for the class. A null persona gives the lesson for no particular concern.
  const episode = buildTonightEpisodeSync(known, recentRecords, lastRecord?.score);
  const isOpen = isNightSchoolWindowOpen();
  const door = isOpen ? "现在可以进夜校" : `距开门还有 ${formatCountdown(getMsUntilNightSchoolOpen())}`;
  // A completed class takes precedence over the door: its line then mentions neither opening nor
  // countdown.
  const lines = [
    `**${episode.headline}**`,
    `连载进度：${getChapterProgress(recentRecords)}/7 章`,
    isTonightCompleted(state) ? "今晚的课上完了" : door,
    "",
    episodePreviewLine(episode),
    episode.nextEpisodeTease,
    `今晚作业：${episode.actionLabel}`,
  ];
  return {
    summary: `今晚讲：${episode.headline}。`,
    payload: { kind: "text", markdown: lines.join("\n"), source: "Velmo夜校" },
    followUpChips: ["打开夜校", "睡眠连载进度", "看睡眠报告", "今晚任务"],
  };
}
