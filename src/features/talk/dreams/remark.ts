import { subscribeRecordedDreams } from "@/features/mind/dreams/diary/diaryStore";
import { emitDreamRecorded } from "@/features/talk/chat/proactive/bus";
import { assessDanger } from "@/features/talk/chat/routing/assessDanger";
import { UNASKED_MOOD } from "./dreamRecordTool";
import { isFromVelmo } from "./filledForms";

/** Velmo speaks of a new dream by itself: not of one that it was just told, nor of one that needs help and no reading. */
subscribeRecordedDreams(({ id, text, mood }) => {
  if (mood !== UNASKED_MOOD && !isFromVelmo(id) && !assessDanger(text, "dream")) emitDreamRecorded(id, text);
});
