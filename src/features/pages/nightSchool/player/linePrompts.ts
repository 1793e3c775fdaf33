/*
 * Builds the texts with which an AI is asked for one line of Velmo's: a fixed system prompt and a
 * message that depends on the slot. `buildLineMessage` takes the slot apart, picks a task by its
 * first part and adds the facts that suit it from the episode, the experiment and the lines said
 * before. Facts that are missing are mostly left out rather than named as empty.
 */
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import { labSlotStepHint, userFacingAnomaly } from "@/features/play/nightSchool/lab/experiments";
import type { NightLabExperiment } from "@/features/play/nightSchool/labTypes";

/** One line that an AI is asked for. */
export interface LineRequest {
  /** Where the line stands: "ns:stinger:0", "gate:homework", "reply:seed" and the like. */
  slot: string;
  episode: NightSchoolEpisode;
  experiment?: NightLabExperiment | null;
  classmateAlias?: string;
  /** What Velmo said last, oldest first. */
  priorLines?: readonly string[];
  userInput?: string;
  /** The template's own wording. */
  templateHint?: string;
}

export const LINE_SYSTEM_PROMPT = `你是Velmo，夜校和睡眠实验的主持人兼老师。你只根据给出的事实说话，没有的数据一个字也不编。

- 每次只输出一句中文：不要 JSON，不要列表，不要前后引号。
- 说清楚这一步是干什么的，用户现在做什么。
- 内部说法换成用户听得懂的话，比如不说「变量」，说「今晚只改的这一件事」。
- 不承诺疗效，不说一定能睡着，不打包票。
- 语气利落、有条理，像夜校老师讲步骤，不是床边慢悠悠的耳语。
- 不超过 120 个字。`;

/**
 * Drops whatever is empty, so callers can pass a missing fact without asking first. `named` gives
 * back an empty text unlabelled for the same reason.
 */
const lines = (...parts: (string | false | undefined | null)[]) => parts.filter(Boolean).join("\n");
const named = (label: string, text: string | undefined) => text && `${label}：${text}`;

const episodeFacts = ({ episode: { episodeIndex, headline, body, dataBeatFact } }: LineRequest) =>
  lines(`集数：第 ${episodeIndex} 集`, named("标题", headline), named("摘要", body), named("数据点", dataBeatFact));

function experimentFacts({ experiment, episode }: LineRequest): string {
  // The request's experiment goes first, since it holds the cause the user has chosen; the
  // episode's is the one the lesson came with.
  const lab = experiment ?? episode.nightLab?.experiment;
  if (!lab) return "";
  const { prescription } = lab;
  return lines(
    named("数据来源", lab.dataSource),
    named("今晚焦点", userFacingAnomaly(lab)),
    named("证据", lab.anomalyEvidence),
    named("可选原因", lab.hypothesisOptions.map(({ label }) => label).join("、")),
    named("当前原因", lab.selectedHypothesisLabel || "未选"),
    named("今晚动作", prescription?.title || "未生成"),
    named("动作说明", prescription?.introLines.join(" ")),
    named("明早验证", lab.expectedDeltaText),
  );
}

export function buildLineMessage(request: LineRequest): string {
  const { slot, classmateAlias, priorLines = [], userInput, templateHint } = request;
  // "ns:stinger:0" gives kind "ns", part "stinger" and place "0", which is spoken of as sentence
  // 1. A slot whose third part isn't a number is taken for the line that leads to a classmate's
  // note.
  const [kind, part = "", place = ""] = slot.split(":");
  const number = /^\d+$/.test(place) ? `第 ${Number(place) + 1} 句` : "引出同学留言的一句";
  const before = priorLines.length > 0 && `前文：${priorLines.join(" ")}`;
  switch (kind) {
    case "gate":
      return [
        "生成界面操作提示（一句话，必须以「第X步」开头）。",
        labSlotStepHint(`gate:${part}`) || `当前环节：${part}`,
        experimentFacts(request),
        episodeFacts(request),
      ].join("\n");
    // Leaves out the episode's facts and `templateHint`; the user's input and the experiment carry
    // the reply.
    case "reply":
      return lines(
        "生成Velmo即时回应。",
        labSlotStepHint(`reply:${part}`) || `回应类型：${part}`,
        named("用户输入", userInput),
        experimentFacts(request),
        "不要重复已说过的步骤编号，明确告诉用户下一步做什么。",
      );
    case "ns":
      return lines(
        `生成Velmo夜校说课台词（段落 ${part} ${number}）。`,
        episodeFacts(request),
        named("可参考事实（不要照抄）", templateHint),
        before,
        named("同班同学昵称", classmateAlias),
      );
    // The template's feedback isn't added here, since `answer` has already joined it to the user's
    // input.
    case "ep6":
      return lines(`生成第6集实验课反馈（${part}）。`, named("用户选择", userInput), episodeFacts(request));
    case "lab":
      return lines(
        "生成Velmo说课台词。",
        labSlotStepHint(slot) || `段落 ${part} ${number}`,
        experimentFacts(request),
        before,
        "不要重复已说过的步骤编号，不要跳步，不要让用户在同一屏做两步操作。",
      );
    // An unknown kind still gets a usable message, with all the facts and the template's wording
    // unlabelled.
    default:
      return lines("生成一句Velmo夜校台词。", episodeFacts(request), experimentFacts(request), templateHint);
  }
}
