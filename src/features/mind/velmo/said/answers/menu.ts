import { ADVICE } from "./advice";
import type { Answer } from "./answerTypes";
import { AROUND } from "./around";
import { BETWEEN_US } from "./betweenUs";
import { BODY } from "./body";
import { BROAD } from "./broad";
import { GOOD } from "./good";
import { HEAVY } from "./heavy";
import { IN_PLAY } from "./inPlay";
import { NEWS } from "./news";
import { ONESELF } from "./oneself";
import { QUESTIONS } from "./questions";
import { TO_HER } from "./toHer";
import { TURNS } from "./turns";
import { WRONGS } from "./wrongs";

/** All that Velmo can answer to who wants nothing but company. */
export const MENU = {
  ...BROAD,
  ...QUESTIONS,
  ...NEWS,
  ...ADVICE,
  ...BODY,
  ...GOOD,
  ...WRONGS,
  ...HEAVY,
  ...TO_HER,
  ...AROUND,
  ...BETWEEN_US,
  ...TURNS,
  ...IN_PLAY,
  ...ONESELF,
};
export type AnswerName = keyof typeof MENU;
export const ANSWER_NAMES = Object.keys(MENU) as AnswerName[];

export const answerOf = (name: AnswerName): Answer => MENU[name];
