import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { changeInterpretSession, findInterpretSession } from "@/features/mind/dreams/interpret/interpretStore";
import {
  dispatchFromInterpret,
  formatInterpretDispatchMessage,
  saveInterpretToDiary,
} from "@/features/mind/dreams/interpret/runInterpret";
import { applyBranchChoice, createCompletionDispatch, type Departure } from "@/features/mind/dreams/proxy/dispatch";
import { acceptFabrication, rejectFabrication } from "@/features/mind/dreams/proxy/fabrication";
import {
  findDreamToMerge,
  mergeStandinWithUserDream,
  saveStandinToDiary,
} from "@/features/mind/dreams/proxy/lettersInDiary";
import { findReport } from "@/features/mind/dreams/proxy/standinStore";
import { changeChatMessages } from "@/features/talk/chat/model/chatStore";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { showToast } from "@/ui/Toast";
import { postDeparture } from "./messages";

const NOT_KEPT = "没有保存成功，请再试一次";
/** The conversation may remember a letter longer than the phone keeps it. */
const GONE = "这封来信太久远，已经不在手机里了";

function tellDeparture({ mission, refusal }: Departure, suffix: string, toast: string): void {
  if (mission) postDeparture(mission, suffix);
  showToast(refusal ?? toast);
}

/** Answers whether the letter stands in the diary. */
export async function handleStandinSaveDiary(letterId: string): Promise<boolean> {
  const letter = findReport(letterId);
  const isSaved = letter !== undefined && (await saveStandinToDiary(letter));
  showToast(isSaved ? "梦境来信已记入梦日记" : letter ? NOT_KEPT : GONE);
  return isSaved;
}

/** Merges the letter with a dream. Null where nothing was merged; the user is told why. */
export async function handleStandinMerge(letterId: string): Promise<string | null> {
  const letter = findReport(letterId);
  const dream = letter && (await findDreamToMerge(letter));
  if (!letter || !dream) {
    showToast(letter ? "还没有可以合并的梦，先记下一个吧" : GONE);
    return null;
  }
  // A dream that needs help is no material for a story.
  if (hearDanger(dream.text, "dream")) return null;
  const text = await mergeStandinWithUserDream(letter, () => findReport(letterId) !== undefined);
  showToast(text ? "已与你的梦合并为连续剧" : NOT_KEPT);
  return text;
}

export async function handleStandinBranch(missionId: string, choice: "a" | "b"): Promise<void> {
  tellDeparture(await applyBranchChoice(missionId, choice), "standin_branch", "Velmo已替你续上一集梦");
}

/** Sends Velmo to finish a dream; `entryId` may name one that the diary doesn't have. */
export async function handleDreamCompletion({ entryId, text }: { entryId?: string; text: string }): Promise<void> {
  if (hearDanger(text, "dream")) return;
  const diary = await dreamDiary.load();
  const known = diary.find((entry) => (entryId ? entry.id === entryId : entry.text === text));
  const dream = known ?? { id: entryId ?? `dream-completion-${Date.now()}`, text };
  tellDeparture(await createCompletionDispatch(dream), "completion", "Velmo已替你续梦，明早听她说后面");
}

/** The user says whether what Velmo added by herself belongs to his dreams. */
export async function handleFabricationChoice(letterId: string, accepted: boolean): Promise<void> {
  await (accepted ? acceptFabrication : rejectFabrication)(letterId);
  showToast(accepted ? "已纳入你的夜游连续剧" : "Velmo记住了：下次不擅自添笔");
  await changeChatMessages((list) =>
    list.map((message) => {
      const card = message.standinReport;
      const fabrication = card?.fabrication;
      if (card?.reportId !== letterId || !fabrication) return message;
      return { ...message, standinReport: { ...card, fabrication: { ...fabrication, accepted } } };
    }),
  );
}

/** Notes on a reading what came of it: in its store, and on the card that shows it. */
async function markInterpret(id: string, mark: Parameters<typeof changeInterpretSession>[1]): Promise<void> {
  await changeInterpretSession(id, mark);
  await changeChatMessages((list) =>
    list.map((message) => {
      const card = message.dreamInterpret;
      return card?.id === id ? { ...message, dreamInterpret: { ...card, ...mark } } : message;
    }),
  );
}

export const READING_GONE = "这次解梦太久远，已经不在手机里了";

/** Sends Velmo into a dream that she has read. Answers whether she went. */
export async function handleInterpretDispatch(sessionId: string): Promise<boolean> {
  const session = await findInterpretSession(sessionId);
  if (session && hearDanger(session.dreamText, "dream")) return false;
  const { mission, refusal } = session ? await dispatchFromInterpret(session) : { refusal: READING_GONE };
  if (session && mission) {
    postDeparture(mission, "interpret_dispatch", formatInterpretDispatchMessage(mission, session));
    void markInterpret(sessionId, { dispatched: true });
  }
  showToast(refusal ?? "Velmo已入梦，明早回收伏笔");
  return mission !== undefined;
}

/** Answers whether the reading stands in the diary. */
export async function handleInterpretSaveDiary(sessionId: string): Promise<boolean> {
  const session = await findInterpretSession(sessionId);
  const isSaved = session !== undefined && (await saveInterpretToDiary(session));
  if (isSaved) void markInterpret(sessionId, { savedToDiary: true });
  showToast(isSaved ? "解梦手记已记入梦日记" : session ? NOT_KEPT : READING_GONE);
  return isSaved;
}
