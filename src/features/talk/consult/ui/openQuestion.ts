import { createContext } from "react";

export type SelectOption = (
  slotKey: string,
  optionId: string,
  label: string,
  questionId: string,
  sessionId: string,
) => void;

/** The message whose question the consultation waits for, and what a tap on one of its options does. */
export const OpenQuestionContext = createContext<{ messageId?: string; onSelectOption?: SelectOption }>({});
