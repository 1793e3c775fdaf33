import { subscribeRecordedDreams } from "@/features/mind/dreams/diary/diaryStore";
import { emitDreamRecorded } from "@/features/talk/chat/proactive/bus";
import { assessDanger } from "@/features/talk/chat/routing/dangerEar";
import { UNASKED_MOOD } from "./dreamRecordTool";

/** Letters, merged dreams and readings that were put into the diary: the user has just had them from Velmo. */
const FROM_VELMO = /^(?:standin-|dream-interpret-save-)/;

/** Velmo speaks of a new dream by itself: not of one that it was just told, nor of one that needs help and no reading. */
subscribeRecordedDreams(({ id, text, mood }) => {
  if (mood !== UNASKED_MOOD && !FROM_VELMO.test(id) && !assessDanger(text, "dream")) emitDreamRecorded(id, text);
});
