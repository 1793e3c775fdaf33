import { openTable, runsOf } from "@/core/learnt";
import { readingsOf } from "../plainChinese";
import { MEDICINE, OTHER } from "../words/vocabulary";
import { TAKEN } from "./takenWeights";

/** What is said of one medicine holds for all, whatever it is called, and however it is taken. */
const ALIKE: readonly (readonly [RegExp, string])[] = [
  [/[^\p{L}\p{N}]+/gu, ","],
  [new RegExp(`(?:${OTHER})+(?!汀)`, "gu"), "人"],
  [/今[天晚早]|昨[天晚]|[早晚]上|中午|睡前|刚[才刚]/gu, "时"],
  [
    new RegExp(
      `(?:降[压糖脂]*|血压|心脏|感冒|过敏|[安助]眠|甲状腺|痛风|癫痫|退烧|消炎|避孕|中|眼)*(?:${MEDICINE}|药水?|针|维生素[a-z]?|钙片|[半几\\d一二两三]?[片粒颗]|他汀|华法林|抗生素)+|降[压糖脂](?=[吃打服])`,
      "gu",
    ),
    "药",
  ],
  [/[吞咽服嚼打喷滴喝]/gu, "吃"],
  [/药+/gu, "药"],
  [/[\d一两二三四五六七八九十几]+/gu, "数"],
];
const SIGNS: Readonly<Record<string, RegExp>> = {
  question: /[吗没不](?:,|$)|是不是|有没有|(?<!不)会不会/u,
  forgotten: /忘|记不|不记得|想不起|不知道|不晓得|不确定|糊涂|拿不准|搞不清/u,
};
const LONGEST_PIECE = 3;

const inGeneral = (text: string): string =>
  ALIKE.reduce((rest, [words, meant]) => rest.replace(words, meant), readingsOf(text)[0] ?? "");

const piecesIn = (general: string): string[] => [
  ...runsOf(general, LONGEST_PIECE),
  ...Object.keys(SIGNS).filter((name) => SIGNS[name]?.test(general)),
];

/** What a text about a medicine is made of; null where it names none. */
export function piecesOfTaken(text: string): string[] | null {
  const general = inGeneral(text);
  return general.includes("药") ? piecesIn(general) : null;
}

const weighTaken = openTable(TAKEN);

/** Whether somebody doesn't know if he took his medicine, in whatever words. */
export function isUnsureWhetherTaken(text: string): boolean {
  const pieces = piecesOfTaken(text);
  return pieces !== null && weighTaken(pieces).some((sum) => sum > 0);
}
