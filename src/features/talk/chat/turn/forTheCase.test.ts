/*
 * Checks which sentences count as an answer to the question a consultation has just asked. Lists
 * of phrases are run through `readWants`, `isForTheCase` and `shouldTreatAsPendingAnswer` without
 * a server or a talk, each phrase against a newly made session. The last test covers `isJustAsked`
 * by itself.
 */
import { expect, it } from "vitest";
import { shouldTreatAsPendingAnswer } from "@/features/talk/consult/continuation";
import { applyAssistantTurn, createConsultSession } from "@/features/talk/consult/session";
import { isForTheCase, isJustAsked } from "./forTheCase";
import { readWants } from "./wants";

/** What the consultation asked, with and without something to tap, and how tired people answer it. */
const ANSWERS: Record<string, string> = {
  "醒着的那段时间，脑子里多半在忙什么？想事情/身体不舒服": `
    乱七八糟什么都想|就是发呆|老想白天没做完的事|孩子的事呗|翻来覆去想着怎么把房贷还上|心里慌慌的|脑子停不下来
    也没什么特别的|说不上来为什么，就是清醒|老想以后怎么办`,
  "躺下前的半小时，你通常在做什么？看手机/工作或学习": `
    刷抖音|追剧，看到眼睛睁不开|陪孩子写作业|跟老公吵架|打游戏啊|什么都不干，就躺着|听音乐|睡前听音乐|泡脚|加班回来倒头就躺
    先写完工作总结才躺下`,
  "第二天白天，最明显的感觉是什么？犯困/烦躁/还好": `
    整个人是懵的|头昏脑胀|跟没睡一样|开会差点睡过去|看谁都不顺眼|靠咖啡撑着|还行吧|不想说话|时好时坏|下午两三点最难熬`,
  "最近还在同时吃别的药或者喝酒吗？": `
    医生给开的那种|药店随便买的|不是，朋友给的|对，偶尔喝点红酒|嗯|没，就这一种|戒了|我最近换了一种`,
  "再补一句这件事里你最卡的是哪一点？": `怕明天起不来|怎么躺都不舒服`,
};
/**
 * Each of these is tried after every question above, so a phrase that would fit even one of them
 * does not belong here.
 */
const OTHERS = `
  你好|在吗|晚上好呀|晚安|我先睡啦|拜拜，明天聊|困了，睡觉去了|谢谢你|好的，谢谢|不用了谢谢|我不想说这个|别问了|不想回答|陪我聊聊
  给我讲个故事|放点雨声|帮我定个闹钟|你会唱歌吗|你是谁呀|你真好|为什么要问这个|深睡是什么意思|这个有用吗？|昨晚睡得怎么样
  我去忙了，回头聊|哈哈哈`;

/**
 * Splits at a bar or a line break and drops the spaces after it, so the lists can be indented
 * freely.
 */
const listed = (texts: string) => texts.trim().split(/[|\n]\s*/);

/**
 * The text after "？" holds the options, split at "/". With nothing after it, as in "多久了？", the one
 * empty label is dropped and the question has no options.
 */
function asking(question: string) {
  const [prompt = "", options = ""] = question.split("？");
  return applyAssistantTurn(createConsultSession("最近老是凌晨三点醒"), {
    phase: "clarify",
    question: {
      id: "q",
      slotKey: "asked",
      label: "",
      prompt: `${prompt}？`,
      type: "single",
      options: options.split("/").flatMap((label) => (label ? { id: label, label } : [])),
    },
  });
}
/**
 * Both checks must agree before a sentence is an answer; either one can turn it away.
 */
const answers = (question: string, text: string) => {
  const session = asking(question);
  const standing = { active: session, hasCase: true, history: [], told: [] };
  return isForTheCase(session, readWants(text, standing), true) && shouldTreatAsPendingAnswer(session, text);
};

it("takes what people say right after a question for its answer", () => {
  // Gathers the phrases that fail, so that one run names them all.
  const lost = Object.entries(ANSWERS).flatMap(([question, texts]) =>
    listed(texts).filter((text) => !answers(question, text)),
  );
  expect(lost).toEqual([]);
});

it("takes no greeting, goodbye, refusal, request or question for one", () => {
  const taken = Object.keys(ANSWERS).flatMap((question) => listed(OTHERS).filter((text) => answers(question, text)));
  expect([...new Set(taken)]).toEqual([]);
});

it("still waits for the answer when Velmo has got up since it asked", () => {
  const createdAt = new Date().toISOString();
  const said = { role: "ai", text: "", createdAt } as const;
  const { pendingQuestion } = asking("多久了？");
  const asked = { ...said, consultPayload: { phase: "clarify", question: pendingQuestion ?? undefined } };
  // The two cases differ only in the id of the message after the question: with the "rising-"
  // prefix the question still counts as just asked, without it that message ends the wait.
  const last = (id: string) => isJustAsked([asked, { ...said, id }]);
  expect([last("rising-1780000000000"), last("1780000000000")]).toEqual([true, false]);
});
