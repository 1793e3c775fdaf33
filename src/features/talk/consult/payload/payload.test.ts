/*
 * Follows a model's text through its stages: parsed into a typed reply, judged complete or not,
 * recovered from prose when there is no object, and turned into speech. Most replies are written
 * as plain objects and pass through the parser first, so the later checks see the same cleaned
 * form as the first.
 */
import { describe, expect, it } from "vitest";
import { parseConsultTurnPayload, readConsultPayload } from "./read";
import { recoverConsultPayloadFromProse } from "./recover";
import { consultPayloadToSpeechText } from "./speech";
import { validateConsultTurnPayload } from "./validate";

/**
 * Goes through JSON text, so that loosely typed samples meet the same reader as a model's output.
 */
const parse = (reply: unknown) => parseConsultTurnPayload(JSON.stringify(reply));

describe("a model's text", () => {
  it.each([
    ["a bare object", '{"phase":"clarify","ack":"好"}'],
    ["a fence after a remark", '好的，如下：\n```JSON\n{"phase":"clarify","ack":"好"}\n```'],
    ["a closing remark", '{"phase":"clarify","ack":"好"} 希望有帮助'],
  ])("is read from %s", (_, text) => {
    // None of the texts has a `progressStep`; the 2 is supplied by the reader.
    expect(parseConsultTurnPayload(text)).toMatchObject({ phase: "clarify", progressStep: 2, ack: "好" });
  });

  // An object cut off midway, one without a phase or with an empty one, braces in the wrong order
  // and a bare list all give undefined instead of a partial reply.
  it.each(['{"phase":"clarify","ack":"半', "没有对象", '{"ack":"没有阶段"}', '{"phase":""}', "}{", "[1]"])(
    "is no reply: %s",
    (text) => {
      expect(parseConsultTurnPayload(text)).toBeUndefined();
    },
  );

  it("gives every field its type, whatever the model wrote", () => {
    // Almost every field is wrong in its own way: an unknown intent, a step written as text, a
    // label of 18 characters where 16 are kept, lists given as a single string, and blank or
    // repeated entries.
    const reply = parse({
      phase: "clarify",
      intent: "chat",
      progressStep: "3",
      topicLabel: "一二三四五六七八九十一二三四五六七八",
      heard: { text: "x" },
      ack: 5,
      showDisclaimer: "yes",
      collectedSlots: [{ key: "since", value: 3 }, { key: "x" }, null, { key: "since", label: "多久", value: "三周" }],
      question: { prompt: "几点醒？", options: ["三点", { label: "四点" }, { id: 7, label: " " }, 5] },
      analysis: { summary: [], mechanisms: [{ title: "压力", confidence: "high" }, {}, "光线"] },
      plan: { tonight: "早点关灯", thisWeek: [null, " ", "记录", "记录"], whenToSeekCare: "尽快" },
      safety: "无",
      followUpChips: [1, "再说说", {}],
    });
    // Option ids follow the place in the model's list, not in the filtered one: the blank third
    // option is dropped and the fourth remains `option_4`. An unknown confidence becomes
    // "possible". `toEqual` ignores undefined properties, so dropped fields need not be listed.
    expect(reply).toEqual({
      phase: "clarify",
      progressStep: 2,
      topicLabel: "一二三四五六七八九十一二三四五六",
      showDisclaimer: false,
      collectedSlots: [{ key: "since", label: "多久", value: "三周" }],
      question: {
        id: "",
        slotKey: "",
        label: "",
        prompt: "几点醒？",
        type: "single",
        options: [
          { id: "option_1", label: "三点" },
          { id: "option_2", label: "四点" },
          { id: "option_4", label: "5" },
        ],
      },
      analysis: {
        summary: "",
        mechanisms: [
          { title: "压力", detail: "", confidence: "possible" },
          { title: "光线", detail: "", confidence: "possible" },
        ],
      },
      plan: { tonight: ["早点关灯"], thisWeek: ["记录"] },
      followUpChips: ["1", "再说说"],
    });
    // Reading a clean reply again must change nothing.
    expect(readConsultPayload(reply)).toEqual(reply);
  });
});

const question = { prompt: "几点醒？" };
const summary = { summary: "像是压力", mechanisms: [{ title: "压力" }] };

// In "clarify" an acknowledgement is enough, while a question or what was heard needs the other
// beside it. An analysis needs a plan, "answer_then_resume" needs more than its acknowledgement,
// and a safety card needs more than a title.
it.each([
  [{ phase: "clarify", question }, false],
  [{ phase: "clarify", ack: "好" }, true],
  [{ phase: "clarify", heard: "三点醒" }, false],
  [{ phase: "clarify", heard: "三点醒", question }, true],
  [{ phase: "formulate", analysis: summary }, false],
  [{ phase: "formulate", analysis: summary, plan: { tonight: ["关灯"] } }, true],
  [{ phase: "plan", plan: { tonight: ["关灯"] } }, true],
  [{ phase: "plan", heard: "三点醒" }, false],
  [{ phase: "clarify", intent: "answer_then_resume", ack: "好" }, false],
  [{ phase: "safety", ack: "好", safety: { title: "请先求助" } }, false],
  [{ phase: "triage", intent: "safety", safety: { title: "请先求助", bullets: ["打电话"] } }, true],
  [{ phase: "other", heard: "三点醒" }, true],
])("%j is complete: %s", (reply, isValid) => {
  expect(validateConsultTurnPayload(parse(reply)!)).toBe(isValid);
});

describe("prose in place of an object", () => {
  it("becomes an acknowledgement and its question", () => {
    // The lead-in 想确认： is cut from the question, and what was heard comes from the user's message,
    // not from the prose.
    const reply = recoverConsultPayloadFromProse("凌晨醒来确实难受。想确认：你醒来以后会看手机吗？", "凌晨三点醒");
    expect(reply).toMatchObject({ heard: "凌晨三点醒", ack: "凌晨醒来确实难受。" });
    expect(reply?.question?.prompt).toBe("你醒来以后会看手机吗？");
    expect(validateConsultTurnPayload(reply!)).toBe(true);
  });

  // The refused texts include broken JSON, which must not be shown as if it were prose, and the
  // question that the fallback rules ask themselves.
  it.each([
    ["一二三四五六七八九十一", "too short"],
    ['{"phase":"formulate","analysis":{"summary":"半', "half an object"],
    ['好的，结果如下：{"phase":"clarify","ack', "half an object after a remark"],
    ["你说到「早醒」。再补一句这件事里你最卡的是哪一点？", "the rules' own question"],
  ])("is refused: %s (%s)", (text) => {
    expect(recoverConsultPayloadFromProse(text, "早醒")).toBeUndefined();
  });
});

it("is spoken without the small print of its card", () => {
  const reply = parse({ phase: "plan", ack: "好", analysis: summary, plan: { tonight: ["关灯"], thisWeek: ["记录"] } });
  // The week's plan is left out. A full stop is added to parts that lack closing punctuation, and
  // the empty detail leaves nothing after its colon.
  expect(consultPayloadToSpeechText(reply!)).toBe("好。像是压力。压力：。关灯");
  const asked = { phase: "clarify", heard: "夜里醒。", ack: "好！", question: { prompt: "几点？", options: ["两点"] } };
  // Parts that already end in punctuation get no second mark, and the options are not read out.
  expect(consultPayloadToSpeechText(parse(asked)!)).toBe("夜里醒。好！几点？");
  // A reply with nothing to say still yields a general sentence, so speech is never empty here.
  expect(consultPayloadToSpeechText(parse({ phase: "plan" })!)).toBe("专业分析已更新");
});
