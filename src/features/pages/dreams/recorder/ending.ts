import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { isForceAwake } from "@/features/mind/velmo/persona/forcedWake";
import { isCircadianGraceActive } from "@/features/mind/velmo/persona/grace";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { tellDream } from "@/features/talk/dreams/tellDream";
import { openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";
import { fileRecording, findDream, recording, startAnew } from "./recording";

/** By day Velmo sleeps, and nobody is led to her for a picture. */
export const isVelmoAwake = (): boolean => getCircadianState().canChat || isCircadianGraceActive() || isForceAwake();

type Ending = "filed" | "in danger" | "not stored";

/** Keeps the dream, whatever is in it. */
async function file(): Promise<Ending> {
  const { text } = recording.get();
  const isInDanger = hearDanger(text, "dream");
  if (!(await fileRecording())) {
    showToast("没有存下来，手机大概满了。字都还在");
    return "not stored";
  }
  // The server may read it, too: the diary goes to the user's account.
  if (!isInDanger) void hearWithSecondEar(text, "dream");
  return isInDanger ? "in danger" : "filed";
}

/** Answers whether the page may close. */
export async function saveDream(): Promise<boolean> {
  if ((await file()) === "not stored") return false;
  startAnew();
  showToast("梦境已收录");
  return true;
}

/** The painted dream goes into the conversation, and the user with it when somebody is awake there. */
export async function takeToTalk(): Promise<boolean> {
  const ending = await file();
  if (ending === "not stored") return false;
  const entry = findDream(recording.get().id);
  startAnew();
  if (ending === "in danger" || !entry) return true;
  tellDream(entry);
  showToast("梦境已记入聊天和日记");
  if (isVelmoAwake()) openPage("companion");
  return true;
}
