import type { ToolRequest } from "../agentTypes";

/** Endings that soften a request and change nothing about it. */
const SOFT_ENDING = /(?:吧|啊|呀|哦|呗|嘛|哈|好吗|好不好|可以吗|行吗|行不行|谢谢你?|晚安|velmo)+$/i;
const LONGEST_REQUEST = 80;

/** A clause as it was said, and without a soft ending. One that goes on for long is talk, unless it `mayBeLong`. */
export const wordings = (clause: string, mayBeLong = false): string[] =>
  clause.length > LONGEST_REQUEST && !mayBeLong ? [] : [clause, clause.replace(SOFT_ENDING, "").trimEnd()];

/** Whether a clause asks for the tool plainly, and does not only speak of its matter. */
export const isExplicitAgentToolRequest = ({ plainly, mayBeLong }: ToolRequest, clause: string): boolean =>
  wordings(clause, mayBeLong).some((words) => plainly.test(words));
