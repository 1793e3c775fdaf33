import { FAMILY } from "./family";
import { FOOD } from "./food";
import { HAPPENINGS } from "./happenings";
import { HOME } from "./home";
import { JOYS } from "./joys";
import { MEMORIES } from "./memories";
import { MISHAPS } from "./mishaps";
import { OUTSIDE } from "./outside";
import { PLAY } from "./play";
import { QUESTIONS } from "./questions";
import { SORROWS } from "./sorrows";
import { WORK } from "./work";

/** All that she knows of the things of people's days. */
export const SCENES: readonly string[] = [
  FAMILY,
  FOOD,
  HAPPENINGS,
  HOME,
  JOYS,
  MEMORIES,
  MISHAPS,
  OUTSIDE,
  PLAY,
  QUESTIONS,
  SORROWS,
  WORK,
];
