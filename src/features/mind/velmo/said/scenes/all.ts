import { BANTER } from "./banter";
import { CHORES } from "./chores";
import { FAMILY } from "./family";
import { FOOD } from "./food";
import { GOOD_NIGHTS } from "./goodNights";
import { GUESSES } from "./guesses";
import { HAPPENINGS } from "./happenings";
import { HARVEST_ONE } from "./harvestOne";
import { HARVEST_THREE } from "./harvestThree";
import { HARVEST_TWO } from "./harvestTwo";
import { HOME } from "./home";
import { JOYS } from "./joys";
import { KITCHEN } from "./kitchen";
import { LETTERS } from "./letters";
import { LIVED_ASKED } from "./livedAsked";
import { LIVED_HOME } from "./livedHome";
import { LIVED_MIXED } from "./livedMixed";
import { LIVED_OLDER } from "./livedOlder";
import { LIVED_PLAY } from "./livedPlay";
import { LIVED_SORROWS } from "./livedSorrows";
import { LIVED_STORIES } from "./livedStories";
import { LIVED_TURNS } from "./livedTurns";
import { LIVED_WORK } from "./livedWork";
import { MEMORIES } from "./memories";
import { MISHAPS } from "./mishaps";
import { OUTSIDE } from "./outside";
import { PLANS } from "./plans";
import { PLAY } from "./play";
import { QUESTIONS } from "./questions";
import { SORROWS } from "./sorrows";
import { TALES_EIGHT } from "./talesEight";
import { TALES_FIVE } from "./talesFive";
import { TALES_FOUR } from "./talesFour";
import { TALES_NINE } from "./talesNine";
import { TALES_ONE } from "./talesOne";
import { TALES_SEVEN } from "./talesSeven";
import { TALES_SIX } from "./talesSix";
import { TALES_TEN } from "./talesTen";
import { TALES_THREE } from "./talesThree";
import { TALES_TWO } from "./talesTwo";
import { WORK } from "./work";

/** All that she knows of the things of people's days. */
export const SCENES: readonly string[] = [
  BANTER,
  CHORES,
  FAMILY,
  FOOD,
  GUESSES,
  HAPPENINGS,
  HOME,
  JOYS,
  KITCHEN,
  LETTERS,
  MEMORIES,
  MISHAPS,
  OUTSIDE,
  PLANS,
  PLAY,
  QUESTIONS,
  SORROWS,
  TALES_ONE,
  TALES_TWO,
  TALES_THREE,
  TALES_FOUR,
  GOOD_NIGHTS,
  LIVED_HOME,
  LIVED_WORK,
  LIVED_STORIES,
  LIVED_SORROWS,
  LIVED_PLAY,
  TALES_FIVE,
  TALES_SIX,
  TALES_SEVEN,
  TALES_EIGHT,
  TALES_NINE,
  TALES_TEN,
  LIVED_MIXED,
  LIVED_ASKED,
  LIVED_OLDER,
  LIVED_TURNS,
  HARVEST_ONE,
  HARVEST_TWO,
  HARVEST_THREE,
  WORK,
];
