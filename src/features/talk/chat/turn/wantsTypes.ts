import type { ForgetRequest } from "@/features/mind/memory/rememberForget";
import type { Rewording } from "@/features/mind/memory/rewordMemory";
import type { MemoryEntry } from "@/features/mind/memory/types";
import type { AgentToolMatch } from "@/features/talk/agent/registry";
import type { ConsultControl } from "@/features/talk/consult/controls";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";

/** What a message wants of Velmo's memory. */
export type MemoryCommand =
  | { type: "remember"; fact: string }
  /** The matter is yet to come: "note something for me". */
  | { type: "listen" }
  | { type: "reword"; change: Rewording }
  | { type: "forget"; request: ForgetRequest }
  /** Only the learnt ear took it for a wish to forget: these may be meant, the likeliest first. */
  | { type: "maybeForget"; memories: readonly MemoryEntry[]; isAll: boolean }
  | { type: "answer"; memory: MemoryEntry; isYes: boolean; others: readonly MemoryEntry[] };

/** What somebody wants beside the sound, and the words that say so. `isPlain`: in words that no ear had to guess. */
export type Wish = { words: string; isPlain: boolean } & (
  | { to: "memory"; command: MemoryCommand }
  /** `question` is left to be answered in words, below what the tool shows. */
  | { to: "tool"; match: AgentToolMatch; question?: string }
  | { to: "card"; tool: CreativeTool }
  /** The consultation is to pause, go on or end. */
  | { to: "case"; control: ConsultControl }
  /** To be woken or reminded, which Velmo can't. */
  | { to: "wake" }
);

/** What one message wants of the app. It is read once, and whoever must know who answers asks this. */
export interface Wants {
  /** The message in full words: "那前天呢", after a night was shown, asks for another night. */
  request: string;
  /** What is said to the sound of the night: done first, though Velmo thinks. */
  sound: AgentToolMatch | null;
  other: Wish | null;
  /** What is said beside it and wants an answer in words: "leave the rain on, I'm so sad". */
  told?: string;
}
