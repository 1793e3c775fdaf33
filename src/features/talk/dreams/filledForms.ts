import { asText } from "@/core/read";
import { localClock } from "@/core/time";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { dreamDate } from "@/features/mind/dreams/diary/echo";
import { buildCompletionWish } from "@/features/mind/dreams/proxy/imagery";
import { STANDIN_PERSONAS, STANDIN_RISKS } from "@/features/mind/dreams/proxy/standinTables";
import type { ToolPayload } from "@/features/talk/creativeTools/toolTypes";

/** Letters, merged dreams and readings that were put into the diary: the user has just had them from Velmo. */
export const isFromVelmo = (id: string): boolean => /^(?:standin-|dream-interpret-save-)/.test(id);

function todaysDream(): string | undefined {
  const today = localClock().date;
  return dreamDiary.get().find((dream) => !isFromVelmo(dream.id) && dreamDate(dream, today) === today)?.text;
}

/** What a new form begins with: nobody tells Velmo the same dream twice. */
export const toldToday = (): ToolPayload => ({ dreamText: todaysDream() });
export function wishOfToday(): ToolPayload {
  const dream = todaysDream();
  return { wish: dream && buildCompletionWish(dream) };
}

// What the forms hold, or held before they were put aside.

export function readStandinWish({ wish, persona, customPersona, risk, bedtimeClosing }: ToolPayload) {
  return {
    wish: asText(wish) ?? "",
    persona: STANDIN_PERSONAS.find(({ id }) => id === persona)?.id ?? "adventurer",
    customPersona: asText(customPersona) ?? "",
    risk: STANDIN_RISKS.find(({ id }) => id === risk)?.id ?? "calm",
    bedtimeClosing: asText(bedtimeClosing) ?? "",
  };
}

export const WAKING_MOODS = ["平静", "不安", "愉快", "迷茫"] as const;

export const readToldDream = ({ dreamText, mood, userGuess }: ToolPayload) => ({
  dreamText: asText(dreamText) ?? "",
  mood: WAKING_MOODS.find((known) => known === mood) ?? WAKING_MOODS[0],
  userGuess: asText(userGuess) ?? "",
});
