import type { AgentToolMatch } from "@/features/talk/agent/registry";
import type { ConsultControl } from "@/features/talk/consult/controls";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import type { MemoryCommand } from "./memoryCommandTypes";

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
