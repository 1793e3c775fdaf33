import type { AiHistoryMessage } from "./types";

/** Everything that the user says in a request: what an answer may repeat. */
export const userWords = (message: string, history: readonly AiHistoryMessage[] = []): string =>
  [...history.flatMap(({ role, content }) => (role === "user" ? content : [])), message].join("\n");
