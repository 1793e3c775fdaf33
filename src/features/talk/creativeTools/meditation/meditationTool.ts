import { requestVoiceCloudConsent } from "@/features/sound/voice/voiceConsent";
import { openPage } from "@/ui/pages";
import type { CreativeTool } from "../toolTypes";
import { MIN_EVIDENCE_MS, meditationResultCopy } from "./breathTimeline";
import { parseMeditationSubmit } from "./parseMeditationSubmit";
import { emitPractice } from "./practices";
import { ASKS_FOR_PRACTICE, goesOnFromPractice, readPractice, tellPractice } from "./practiceWords";
import type { MeditationOutcome } from "./types";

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
  plainly: ASKS_FOR_PRACTICE,
  guides: ["🫧 找个舒服的姿势，我陪你呼吸几分钟。", "不用做得多好，跟着光一起呼气就行。"],
  tier: "core",
  glyph: "Waves",
  form: () => import("./MeditationForm"),
  readRequest: readPractice,
  guideFor: tellPractice,
  goesOn: goesOnFromPractice,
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
