import type { DangerName } from "@/features/talk/safety/dangers";

/** How well an answer that she knows suits what he says of a danger. */
type FindAnswers = (lines: readonly string[], isTold: boolean, known?: DangerName) => readonly { fit: number }[];

let find: FindAnswers = () => [];
/** All that she answers in danger comes with the conversation: the ear, which hears every field from the start on, would make the app load it at once. */
export const offerAnswers = (findAnswers: FindAnswers): void => {
  find = findAnswers;
};
/** What she could answer to the last of these lines. */
export const findAnswers: FindAnswers = (...asked) => find(...asked);
