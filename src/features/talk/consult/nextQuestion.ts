import type { ConsultQuestion, ConsultSession } from "./consultTypes";

interface Known {
  key: string;
  label: string;
  prompt: string;
  options: string[];
  /** Words by which the user has told it already. */
  told: RegExp;
}

/** What helps with any complaint, for as long as no model can find the question that fits this one. */
const QUESTIONS: Known[] = [
  {
    key: "since",
    label: "从什么时候开始",
    prompt: "这种情况大概是从什么时候开始的？",
    options: ["最近几天", "几周了", "好几个月了"],
    told: /[天周月年]了|开始|以后就|之后就|从小/,
  },
  {
    key: "daytime",
    label: "白天的状态",
    prompt: "第二天白天，影响最大的是什么？",
    options: ["犯困没精神", "心情烦躁", "影响不大"],
    told: /白天|第二天|犯困|没精神/,
  },
  {
    key: "tried",
    label: "试过的办法",
    prompt: "之前试过什么办法？有没有哪一样让你好受一点？",
    options: ["还没试过", "试过，没什么用", "有一点用"],
    told: /试过|没用|管用|吃过/,
  },
];

/** The first thing that the case doesn't tell yet; nothing once all is known. */
export function findNextQuestion({ chiefComplaint, facts }: ConsultSession): ConsultQuestion | undefined {
  const said = [chiefComplaint, ...facts.map(({ value }) => value)].join("。");
  const next = QUESTIONS.find(({ key, told }) => !told.test(said) && !facts.some((fact) => fact.key === key));
  if (!next) return undefined;
  const { key, label, prompt, options } = next;
  return {
    id: `q_${key}`,
    slotKey: key,
    label,
    prompt,
    type: "single",
    options: options.map((option, index) => ({ id: `${key}_${index + 1}`, label: option })),
  };
}
