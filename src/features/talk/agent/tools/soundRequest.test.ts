/*
 * Checks how requests in Chinese are understood, by shortening each plan to a string and comparing
 * it with a table of phrases.
 */
import { expect, it } from "vitest";
import { pickSoundsForRequest } from "./soundRequest";

function read(text: string): string {
  const plan = pickSoundsForRequest(text);
  if (plan.mode === "command") return plan.command;
  // Random scenes cannot be compared by id, so distinct ones are counted; a scene drawn twice
  // would give 4 instead of 5.
  if (plan.mode === "choice") return `choice of ${new Set(plan.scenes).size}`;
  return plan.mode === "single" ? `scene ${plan.scene.id}` : `${plan.mode} ${plan.recipe.id}`;
}

// Several rows pin the order of the rules: a mix named together with a quieter volume must come
// out as volume_down, and having slept long today must not count as goodnight.
it.each([
  ["Velmo，我睡了", "bedtime_oneshot deep_rain_night"],
  ["好吧我要睡了明天见", "bedtime_oneshot deep_rain_night"],
  ["我睡啦晚安", "bedtime_oneshot deep_rain_night"],
  ["我去睡了哈", "bedtime_oneshot deep_rain_night"],
  ["今天睡了很久", "choice of 5"],
  ["加点粉噪", "add_pink_noise"],
  ["来点棕噪", "add_brown_noise"],
  ["不要噪音了", "remove_noise"],
  ["关掉噪音", "remove_noise"],
  ["关掉白噪音", "stop_sound"],
  ["只留底噪", "only_noise"],
  ["声音太大了", "volume_down"],
  ["小声一点", "volume_down"],
  ["听不清", "volume_up"],
  ["声音大一点", "volume_up"],
  ["关掉声音", "stop_sound"],
  ["放深层雨夜，声音小点", "volume_down"],
  ["放深层雨夜", "recipe deep_rain_night"],
  ["海边", "recipe ocean_breeze"],
  ["放雨声", "scene rain_terrace"],
  ["听会儿雨", "scene rain_terrace"],
  ["把海浪换成雨声", "scene rain_terrace"],
  ["来点车窗雨", "scene rain_window"],
  ["听听自然", "scene forest"],
  ["夜鸣", "scene crickets"],
  ["换一批助眠音", "choice of 5"],
])("%s: %s", (text, expected) => {
  expect(read(text)).toBe(expected);
});
