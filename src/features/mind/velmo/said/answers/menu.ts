import { ADVICE } from "./advice";
import type { Answer } from "./answerTypes";
import { DAY } from "./day";
import { GOOD } from "./good";
import { HEAVY } from "./heavy";
import { TO_HER } from "./toHer";

/** All that Velmo can answer to who wants nothing but company. */
export const MENU = { ...DAY, ...ADVICE, ...GOOD, ...HEAVY, ...TO_HER };
export type AnswerName = keyof typeof MENU;
export const ANSWER_NAMES = Object.keys(MENU) as AnswerName[];

export const answerOf = (name: AnswerName): Answer => MENU[name];
