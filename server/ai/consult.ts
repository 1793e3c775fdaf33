import { asArray, asNumber, asRecord, asText, type JsonRecord, parseJson } from "@/core/read";
import type { ConsultQuestion } from "@/features/talk/consult/consultTypes";
import type { ConsultTurnPayload } from "@/features/talk/consult/payload/payloadTypes";
import { soundsDangerous } from "./danger";

interface Topic {
  words: RegExp;
  label: string;
  question: [slotKey: string, label: string, prompt: string, options: string[]][];
  mechanisms: [title: string, detail: string][];
  tonight: string[];
  thisWeek: string[];
  department: string;
}

const TOPICS: Topic[] = [
  {
    words: /药|褪黑素|安眠/,
    label: "用药疑问",
    question: [
      ["prescriber", "谁开的药", "这个药是医生开的，还是自己买的？", ["医生开的", "自己买的"]],
      ["other_drugs", "同时在用", "最近还在同时吃别的药或者喝酒吗？", ["没有", "有别的药", "喝了酒"]],
    ],
    mechanisms: [["身体需要时间适应", "同样的量，不同的人反应差别很大，和别的药或酒叠在一起时更难预料。"]],
    tonight: ["按原来的说明服用，不自行加量，也不补服。"],
    thisWeek: ["带上药盒，问一次开药的医生或药师。"],
    department: "开药医生或药师",
  },
  {
    words: /睡|醒|失眠|梦|困|熬夜|打呼|鼾/,
    label: "睡眠困扰",
    question: [
      ["awake_state", "醒着时的状态", "醒着的那段时间，脑子里多半在忙什么？", ["想事情", "身体不舒服", "什么也没想"]],
      ["before_bed", "睡前在做的事", "躺下前的半小时，你通常在做什么？", ["看手机", "工作或学习", "已经躺着等睡意"]],
      ["daytime", "白天的精神", "第二天白天，最明显的感觉是什么？", ["犯困", "烦躁", "还好"]],
    ],
    mechanisms: [
      ["脑子还没有下班", "睡前接收的光和消息会让身体以为白天还没有结束。"],
      ["越用力越清醒", "盯着时间等睡意，会把床和着急连在一起。"],
    ],
    tonight: ["醒来时先不看时间，觉得烦就起来坐一会儿，有困意再回床上。"],
    thisWeek: ["每天记下大概的入睡和醒来时间，一周后一起看。"],
    department: "睡眠门诊",
  },
  {
    words: /./s,
    label: "身体不适",
    question: [
      ["place", "具体感受", "能不能说说是哪里、什么样的感觉？", []],
      ["trigger", "出现的时机", "一般在什么时候更明显？", ["休息时", "活动后", "说不准"]],
    ],
    mechanisms: [["和近来的疲劳有关", "休息不够和紧张会让身体的感觉变得更明显。"]],
    tonight: ["先休息，记下它出现的时间和经过。"],
    thisWeek: ["留意它是变多、变少还是不变。"],
    department: "全科门诊",
  },
];

/** The case as the prompt carries it. */
function readCase(systemPrompt: string): JsonRecord {
  const file = systemPrompt.split("## 本案档案")[1]?.split("## 本轮规则")[0] ?? "";
  return asRecord(parseJson(file.trim())) ?? {};
}

/** The user's own words, out of the frame that the phone puts around them. */
function ownWords(message: string): string {
  const framed = /【用户这句】(.*)/.exec(message) ?? /【点选回答·[^】]*】(.*)/.exec(message);
  return (framed?.[1] ?? message).trim();
}

const SAFETY: ConsultTurnPayload = {
  phase: "safety",
  intent: "safety",
  progressStep: 4,
  topicLabel: "紧急信号",
  safety: {
    title: "请先确保现在的安全",
    bullets: ["请立即拨打 120，或请身边的人陪你去急诊。", "先不要独处，把手机放在手边。"],
    hotlineHint: "也可以拨打当地 24 小时心理援助电话。",
  },
  showDisclaimer: true,
};

const toQuestion = ([slotKey, label, prompt, options]: Topic["question"][number]): ConsultQuestion => ({
  id: `q_${slotKey}`,
  slotKey,
  label,
  prompt,
  type: options.length ? "single" : "text",
  options: options.map((option, index) => ({ id: `${slotKey}_${index + 1}`, label: option })),
});

const SIDE_QUESTION = /(?:[吗呢]|什么科)[？?]?$/;

/** One turn of a consultation, by simple rules: ask what is still open, then sum up; danger comes first. */
export function consult(message: string, systemPrompt: string, outputPhase: string): ConsultTurnPayload {
  const said = ownWords(message);
  if (outputPhase === "safety" || soundsDangerous(said)) return SAFETY;

  const known = readCase(systemPrompt);
  const complaint = asText(known.chiefComplaint) || said;
  const facts = (asArray(known.facts) ?? []).flatMap((fact) => asText(asRecord(fact)?.value) ?? []);
  const answered = new Set((asArray(known.facts) ?? []).map((fact) => asRecord(fact)?.key));
  const pending = asText(asRecord(known.pendingQuestion)?.slotKey);
  const topic = TOPICS.find(({ words }) => words.test(complaint)) ?? TOPICS[TOPICS.length - 1]!;
  const summary = [...new Set([complaint, ...facts])].join("，").slice(0, 100);
  const common = { topicLabel: topic.label, caseSummary: summary, heard: `我听到的：${summary}` };

  const waiting = topic.question.find(([slotKey]) => slotKey === pending);
  if (waiting && SIDE_QUESTION.test(said)) {
    const { department } = TOPICS.find(({ words }) => words.test(said)) ?? topic;
    return {
      ...common,
      phase: "clarify",
      intent: "answer_then_resume",
      progressStep: 2,
      ack: `这要看你现在的情况，先别自己决定，问过${department}最稳妥。刚才那一题，想好了随时接着答。`,
      question: toQuestion(waiting),
      showDisclaimer: false,
    };
  }
  const open = topic.question.find(([slotKey]) => !answered.has(slotKey) && slotKey !== pending);
  const isAsked = outputPhase === "formulate" || (asNumber(known.askRound) ?? 0) >= 2;
  if (open && !isAsked) {
    const isFirst = !facts.length && !pending;
    return {
      ...common,
      phase: isFirst ? "triage" : "clarify",
      intent: "ask",
      progressStep: isFirst ? 1 : 2,
      ack: isFirst ? "这件事确实磨人，我们一步一步来。" : "记下了，这一点很有用。",
      question: toQuestion(open),
      showDisclaimer: false,
    };
  }
  return {
    ...common,
    phase: "formulate",
    intent: "analyze",
    progressStep: 4,
    analysis: {
      summary: "从你说的情况看，更像是几件小事叠在一起，可以先从最容易改的一件开始。",
      mechanisms: topic.mechanisms.map(([title, detail]) => ({ title, detail, confidence: "possible" })),
      limitations: "目前只有你的描述，还不足以判断具体原因。",
    },
    plan: {
      tonight: topic.tonight,
      thisWeek: topic.thisWeek,
      whenToSeekCare: { department: topic.department, when: "持续两周以上，或明显影响白天时" },
    },
    showDisclaimer: true,
  };
}
