import { Platform, type TextStyle } from "react-native";

/** The last one is not seen: it parts a clause that is too long for a line. */
const MARKS = "，。；：、！？… \\n\\u200B";
const clausesUpTo = (most: number) =>
  new RegExp(`^[${MARKS}]*(?:[^${MARKS}]{1,${most}}[${MARKS}]+)*(?<=[${MARKS}])[^${MARKS}]{1,${most}}[。！？…]*$`);
/** Each clause must fit on a small phone's line in the largest letters, and a short sentence is written larger. */
const [SHORT, MOST] = [16, 40];
const [FIT_LARGE, FIT] = [clausesUpTo(8), clausesUpTo(10)];
const WITHIN_CLAUSE = new RegExp(`(?<=\\p{Script=Han})(?=[^${MARKS}])|(?<=[^${MARKS}])(?=\\p{Script=Han})`, "gu");
const JOINER = "\u2060";

/** Whether the text can go on in a new line after its clauses alone. A long one would get a ragged edge. */
export const hasShortClauses = (text: string): boolean =>
  text.length <= MOST && (text.length > SHORT ? FIT : FIT_LARGE).test(text);

/** "07:00 起床" stays on one line. */
export const joinFigures = (text: string): string => text.replace(/(\d) (?=\D)/g, "$1\u00A0");

/** Browsers keep clauses whole by a style, and phones don't know that: there a sign without width joins the characters. */
export const wholeStyle = { wordBreak: "keep-all" } as TextStyle;
export const joinOnPhones = (text: string): string =>
  Platform.OS === "web" ? text : text.replace(WITHIN_CLAUSE, JOINER);
