import type { AgentTool } from "../agentTypes";
import { said, whole } from "../requests/phrases";

/** How a tool will be asked for that is still to come. */
export type ComingTool = Pick<AgentTool, "id" | "before" | "request">;

/**
 * Velmo hides the chips that ask for these. The feature that brings a tool takes its entry along from here and adds
 * what the tool does.
 */
export const COMING_TOOLS: readonly ComingTool[] = [
  // TODO(nightSchool)
  {
    id: "sleep.night_school.open",
    before: "sleep.diary_progress",
    request: { finds: said("^\\s*(?:打开|进|进入)夜校\\s*$"), plainly: whole("(?:打开|进|进入)(?:Velmo)?夜校") },
  },
  {
    id: "sleep.night_lab.advice",
    before: "sleep.diary_progress",
    request: {
      finds: said("今晚 … 怎么睡", "睡眠秘方|夜间实验室|Velmo实验室|我的秘方"),
      plainly: whole("(?:查看|看|打开)(?:我的)?(?:睡眠秘方|夜间实验室|Velmo实验室)", "我的秘方"),
    },
  },
  {
    id: "sleep.night_school",
    before: "sleep.diary_progress",
    request: {
      finds: said("夜校", "今晚 … 课", "今晚讲|开课了"),
      plainly: whole("(?:查看|看|打开)(?:Velmo)?夜校(?:今晚|今天)?的?课程?"),
    },
  },
];
