import type { ForgetRequest, RememberCommand } from "@/features/mind/memory/rememberForget";
import type { Rewording } from "@/features/mind/memory/rewordMemory";
import type { MemoryEntry } from "@/features/mind/memory/types";

/** What a message wants of Velmo's memory. */
export type MemoryCommand =
  | { type: "remember"; memory: RememberCommand }
  | { type: "reword"; change: Rewording }
  | { type: "forget"; request: ForgetRequest }
  /** Only the learnt ear took it for a wish to forget: these may be meant, the likeliest first. */
  | { type: "maybeForget"; memories: readonly MemoryEntry[]; isAll: boolean }
  | { type: "answer"; memory: MemoryEntry; isYes: boolean; others: readonly MemoryEntry[] };
