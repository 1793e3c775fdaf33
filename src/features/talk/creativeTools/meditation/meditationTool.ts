import { toSimplified } from "@/core/simplified";
import { requestVoiceCloudConsent } from "@/features/sound/voice/voiceConsent";
import { whole } from "@/features/talk/agent/requests/phrases";
import { openPage } from "@/ui/pages";
import type { CreativeTool } from "../toolTypes";
import { MIN_EVIDENCE_MS, meditationResultCopy } from "./breathTimeline";
import { parseMeditationSubmit } from "./parseMeditationSubmit";
import { emitPractice } from "./practices";
import type { MeditationOutcome } from "./types";

/** "Lead me through", "a few minutes of". */
const START = "(?:(?:[带陪教]|引导|带着|陪着)我|开始|来|做|试试|试一下|要|想)*";
const BIT = "(?:一?[个下次点会段组](?:儿|一下)?|\\s*\\d+\\s*分钟的?|[几三五八十]分钟的?)?";
const PRACTICE =
  "(?:冥想(?:引导|练习)?(?:\\s*478)?|正念(?:冥想|练习)?|呼吸(?:练习|训练|灯)|478\\s*呼吸(?:法|练习)?|身体扫描(?:练习)?|萤火走身)";

/** From the toes to the head, or to where it is tense. */
const GOES_THROUGH_BODY =
  /扫描|走身|脚趾|脚尖|[头脚][^，,。]{0,3}到[^，,。]{0,2}[头脚]|(?:全身|浑身|身上|肩|脖|腰|背|骨头).*松|松.*(?:全身|肩|脖|腰|背)|一[处截段寸][^，,。]{0,3}松/;

async function practise(choice: unknown): Promise<MeditationOutcome> {
  const outcome = await new Promise<MeditationOutcome>((resolve) =>
    openPage("meditation", { config: parseMeditationSubmit(choice), onEnd: resolve }),
  );
  if (outcome.elapsedMs >= MIN_EVIDENCE_MS) emitPractice(outcome.play);
  return outcome;
}

export const meditation: CreativeTool = {
  id: "meditation",
  name: "冥想引导",
  shortName: "冥想",
  desc: "呼吸灯或身体扫描。默认 5 分钟，待满一分半才记任务。",
  labels: ["practice"],
  triggers: ["冥想", "放松", "呼吸训练", "冥想引导", "引导我放松", "教我冥想", "身体扫描", "自体扫描", "萤火走身"],
  plainly: whole(
    `${START}${BIT}${PRACTICE}${BIT}`,
    `(?=[带陪教引做来开])${START}${BIT}(?:做?呼吸|深呼吸|478)${BIT}`,
    `${START}放松(?:身体|放松)?${BIT}`,
  ),
  guides: ["🫧 找个舒服的姿势，我陪你呼吸几分钟。", "不用做得多好，跟着光一起呼气就行。"],
  tier: "core",
  glyph: "Waves",
  form: () => import("./MeditationForm"),
  readRequest: (message) => ({ play: GOES_THROUGH_BODY.test(toSimplified(message)) ? "scan" : "lamp" }),
  keepsForm: true,
  async run(payload) {
    const { elapsedMs, completed, play } = await practise(payload);
    const isPractice = elapsedMs > 0 || completed;
    return isPractice ? { text: meditationResultCopy(elapsedMs, completed, play) } : null;
  },
  async startAlone() {
    await requestVoiceCloudConsent("tts").catch(() => false);
    await practise({});
  },
};
