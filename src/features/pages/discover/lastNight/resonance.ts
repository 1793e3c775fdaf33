import { hash31 } from "@/core/hash";

/** 9 to 24, always the same for a type and a date. */
const getPublishResonanceIndex = (sleepType: string, date: string): number => 9 + (hash31(`${sleepType}:${date}`) % 16);

export const formatPublishResonanceLine = (sleepType: string, date: string): string =>
  `zu参考：约 ${getPublishResonanceIndex(sleepType, date)} 位「${sleepType}」旅人也在关注这个节奏`;
