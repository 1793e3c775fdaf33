import { asText } from "@/core/read";
import { STANDIN_PERSONAS, STANDIN_RISKS } from "@/features/mind/dreams/proxy/standinTables";
import type { ToolPayload } from "@/features/talk/creativeTools/toolTypes";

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
