/*
 * Holds the forms and risks that can be chosen for a dream, with their Chinese texts, and turns an
 * id into its label. Both label functions share one lookup, and the persona's may be overruled by
 * a name of the user's own.
 */
import type { StandinPersona, StandinRisk } from "./types";

interface Choice<Id> {
  readonly id: Id;
  readonly label: string;
  readonly description: string;
}

/** The forms that Velmo takes in a dream. */
export const STANDIN_PERSONAS: readonly Choice<StandinPersona>[] = [
  { id: "adventurer", label: "冒险家", description: "比你勇敢半步" },
  { id: "child_self", label: "小时候的自己", description: "记得你没说完的话" },
  { id: "cat", label: "一只猫", description: "随缘探险" },
  { id: "custom", label: "自定义", description: "由你命名" },
];

/** How a dream may taste. */
export const STANDIN_RISKS: readonly Choice<StandinRisk>[] = [
  { id: "calm", label: "安稳", description: "温柔平稳的一夜" },
  { id: "curious", label: "奇异", description: "多一些意外意象" },
  { id: "wild", label: "很疯", description: "剧情会自我改写" },
];

/**
 * An id that is not in the list is shown as it is.
 */
const labelIn = (choices: readonly Choice<string>[], id: string) =>
  choices.find((choice) => choice.id === id)?.label ?? id;

export const getRiskLabel = (risk: string): string => labelIn(STANDIN_RISKS, risk);

/**
 * The user's name counts only for "custom", and trimmed; a blank one falls back to 自定义.
 */
export const getPersonaLabel = (persona: string, custom = ""): string =>
  (persona === "custom" && custom.trim()) || labelIn(STANDIN_PERSONAS, persona);
