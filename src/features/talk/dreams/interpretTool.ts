/*
 * Turns a dream from the talk into a reading in three layers. The dream comes from the question or
 * from what was told before it, and reaches `run` as the payload's `dreamText`. `run` opens the
 * page, waits for the reading, then leaves a message whose button carries only the session's id.
 * With that id `goOn` looks up the stored session and opens the same page again.
 */
import { asText } from "@/core/read";
import { findInterpretSession } from "@/features/mind/dreams/interpret/interpretStore";
import { buildInterpretPreview, runDreamInterpret } from "@/features/mind/dreams/interpret/runInterpret";
import { whole } from "@/features/talk/agent/requests/phrases";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import { closePage, isPageOpen, openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";
import { READING_GONE } from "./controller/deeds";
import { postInterpretation } from "./controller/messages";
import { dreamGoesOn, openEars } from "./dreamChanges";
import { readToldDream, toldToday } from "./filledForms";

const PAGE = "dreamInterpretation";

/** Nobody tells a dream twice: what the question lacks was told just before. */
async function findDreamToRead(message: string, told: readonly string[] = []): Promise<string> {
  // What it has learnt of such words comes with the talk, and not at the app's start.
  const [{ findAskedDream, findToldDream }] = await Promise.all([import("./findDreamText"), openEars()]);
  // The question goes first: "我梦见从天上掉下来，是什么意思" gives "从天上掉下来". Earlier messages are searched only
  // when it gives "".
  return findAskedDream(message) || findToldDream(told);
}

async function readAgain(sessionId: string): Promise<void> {
  const session = await findInterpretSession(sessionId);
  if (session) openPage(PAGE, { session });
  else showToast(READING_GONE);
}

/** Reads a dream in three layers. */
export const interpretTool: CreativeTool = {
  id: "dream_interpret",
  before: "meditation",
  name: "梦境解译",
  shortName: "解梦",
  desc: "三层拆读 · 个人意象星图 · 可派遣Velmo验证",
  placeholder: "描述你想解读的梦...",
  labels: ["dream_read"],
  triggers: ["解梦", "梦境解译", "这个梦什么意思", "梦的含义", "梦境解读", "做梦"],
  plainly: whole("解个?梦|梦境解读|解(?:读|一下).{0,8}的?(?:梦境|梦)"),
  guides: ["🔮 那个梦，从「我梦见」讲起就好，我们一层一层拆。", "先不问吉凶，从「我梦见」讲起，先讲最难忘的那个画面。"],
  tier: "core",
  glyph: "Sparkles",
  reading: "dream",
  goesOn: dreamGoesOn,
  form: () => import("./InterpretForm"),
  // Unlike `readRequest`, this also counts a dream from today's diary, because the form starts
  // with that one; null when neither is found.
  guideFor: async (message, told) =>
    // The form begins with the dream that was noted today.
    (await findDreamToRead(message, told)) || toldToday().dreamText
      ? "梦我替你填好了。还想起什么就补一句，然后一层一层拆。"
      : null,
  async readRequest(message, told) {
    const dreamText = await findDreamToRead(message, told);
    return dreamText ? { dreamText } : {};
  },
  wordsIn(payload) {
    const { dreamText, userGuess } = readToldDream(payload);
    return `${dreamText}\n${userGuess}`.trim();
  },
  async run(payload, isInDanger) {
    // Opened without a session, so that there is a page to look at while the reading is awaited.
    openPage(PAGE, {});
    const session = await runDreamInterpret(readToldDream(payload), await loadSleepPersona(), isInDanger);
    // Without a session the waiting page has to go, and nothing is posted to the conversation.
    if (!session) {
      closePage(PAGE);
      return null;
    }
    // Who closed it meanwhile finds it in the conversation.
    if (isPageOpen(PAGE)) openPage(PAGE, { session });
    postInterpretation(session);
    showToast("三层解梦完成");
    return { text: buildInterpretPreview(session), next: { label: "逐层拆读", state: { sessionId: session.id } } };
  },
  // Returns at once and lets the lookup run on; a session that can't be found ends in a toast.
  goOn({ sessionId }) {
    void readAgain(asText(sessionId) ?? "");
    return null;
  },
};
