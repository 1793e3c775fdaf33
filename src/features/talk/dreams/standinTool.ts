import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { createStandinDispatch } from "@/features/mind/dreams/proxy/dispatch";
import { buildCompletionWish } from "@/features/mind/dreams/proxy/imagery";
import { buildDepartureMessage } from "@/features/mind/dreams/proxy/letterText";
import { whole } from "@/features/talk/agent/requests/phrases";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import { showToast } from "@/ui/Toast";
import { readStandinWish } from "./filledForms";

/** A wish that quotes a dream of the diary is about all of it. */
function findDreamToFinish({ wish, bedtimeClosing }: ReturnType<typeof readStandinWish>) {
  const dream = dreamDiary.get().find(({ text }) => buildCompletionWish(text) === wish.trim());
  // What the user himself asks her to bring along is answered only in a letter of his own.
  return dream && !bedtimeClosing.trim() ? ({ source: "completion", linkedDreamId: dream.id } as const) : undefined;
}

/** "Go into my dream for me and look at the sea": what to do there, and not only to go. */
const ERRAND =
  /(?:[梦夢][里裡中头頭](?:面|边|头)?|[入进進](?:我的?)?[梦夢])[，,\s]*(?:[去来來]|[替帮幫给給]我)*([看瞧瞅找见見陪把跟](?!一[眼下])[^，,。！!？?]{3,40})/;

/** "Go and dream for me, of the seaside": not of what he dreamt himself. */
const SUBJECT = /[梦夢](?:[见見到]|[一个個回场場次]{1,2})([^，,。！!？?\s]{2,40}?)(?:的?[梦夢])?[吧呗啊呀嘛\s。！!]*$/;

/** Sends Velmo into a dream in the user's place. */
export const standinTool: CreativeTool = {
  id: "dream_standin",
  before: "meditation",
  name: "梦境替身",
  shortName: "梦境替身",
  desc: "Velmo替你入梦，明早听她说 · 插画 · 连续剧",
  labels: ["dream_send"],
  triggers: ["梦境替身", "替身", "替我做", "替身做梦"],
  plainly: whole("(?:派遣|启动)梦境替身|替我看后面|(?:让velmo)?(?:替我)?续看"),
  guides: ["🌫️ 今晚你只管睡，梦我替你去做。", "明早我把路上看到的，写成一封信带给你。"],
  tier: "core",
  glyph: "Bot",
  reading: "wish",
  form: () => import("./StandinForm"),
  readRequest(message) {
    const [, errand] = ERRAND.exec(message) ?? [];
    if (errand) return { wish: `替我去${errand}` };
    const [, subject] = SUBJECT.exec(message) ?? [];
    return subject ? { wish: `替我去看${subject}` } : {};
  },
  wordsIn(payload) {
    const { wish, customPersona, bedtimeClosing } = readStandinWish(payload);
    return [wish, customPersona, bedtimeClosing].filter((words) => words.trim()).join("\n");
  },
  async run(payload, isInDanger) {
    // She can't be called back.
    if (await isInDanger) return null;
    const asked = readStandinWish(payload);
    const { mission, refusal } = await createStandinDispatch({ ...asked, ...findDreamToFinish(asked) });
    showToast(refusal ?? "Velmo已入梦，明早听她说梦");
    // The wish stays in its form until she can go.
    return mission ? { text: buildDepartureMessage(mission) } : null;
  },
};
