/*
 * Declares the night school's requests to the talk agent: the phrases that find each tool, and a
 * run that hands over to toolAnswers. That module is imported inside the run, so listing the tools
 * does not load the lessons.
 */
import type { AgentTool } from "@/features/talk/agent/agentTypes";
import { said, whole } from "@/features/talk/agent/requests/phrases";

const before = "sleep.diary_progress";
/** The lessons come when somebody asks for them. */
const answers = () => import("./toolAnswers");

/**
 * Its finding pattern is anchored at both ends; a longer sentence that merely contains 夜校 is left
 * to tonightTool, which looks for the bare word.
 */
const openTool: AgentTool = {
  id: "sleep.night_school.open",
  before,
  request: { finds: said("^\\s*(?:打开|进|进入)夜校\\s*$"), plainly: whole("(?:打开|进|进入)(?:Velmo)?夜校") },
  wording: "exact",
  run: async () => (await answers()).answerDoor(),
};

const adviceTool: AgentTool = {
  id: "sleep.night_lab.advice",
  before,
  request: {
    finds: said("今晚 … 怎么睡", "睡眠秘方|夜间实验室|Velmo实验室|我的秘方"),
    plainly: whole("(?:查看|看|打开)(?:我的)?(?:睡眠秘方|夜间实验室|Velmo实验室)", "我的秘方"),
  },
  wording: "rewritten",
  run: async () => (await answers()).adviseTonight(),
};

const tonightTool: AgentTool = {
  id: "sleep.night_school",
  before,
  request: {
    finds: said("夜校", "今晚 … 课", "今晚讲|开课了"),
    plainly: whole("(?:查看|看|打开)(?:Velmo)?夜校(?:今晚|今天)?的?课程?"),
  },
  wording: "rewritten",
  run: async () => (await answers()).tellTonightsClass(),
};

export const nightSchoolTools: readonly AgentTool[] = [openTool, adviceTool, tonightTool];
