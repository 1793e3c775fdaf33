import type { RequestLabel } from "./requests/learnt/requestLabels";

export type ReportSection =
  | { type: "heading" | "paragraph"; text: string }
  | { type: "bullets"; items: string[] }
  | { type: "metrics"; items: { label: string; value: string }[] }
  /** `isPrivate` holds what the user answered: it is shown, and told to no AI. */
  | { type: "table"; title?: string; columns: string[]; rows: string[][]; isPrivate?: true };

export interface ProductItem {
  id: string;
  icon: string;
  name: string;
  summary: string;
  aiReason: string;
  energyPrice: number;
  rmbPrice: number;
}

export interface TaskItem {
  id: string;
  name: string;
  hint?: string;
  energyReward?: number;
}

export interface SoundItem {
  id: string;
  name: string;
  description: string;
  iconKey: string;
  color: string;
}

/** What a card in the chat shows; stored with its message. `source` says where the data came from. */
export type AgentPayload =
  | { kind: "table"; title: string; columns: string[]; rows: string[][]; summary?: string; source?: string }
  | { kind: "products"; title: string; intro?: string; items: ProductItem[]; source?: string }
  | { kind: "tasks"; title: string; intro?: string; items: TaskItem[]; source?: string }
  | { kind: "report"; title: string; sections: ReportSection[]; source?: string }
  | { kind: "text"; markdown: string; source?: string }
  | { kind: "error"; message: string; suggest?: string; source?: string }
  | { kind: "action"; action: string; message?: string; source?: string }
  | { kind: "progress"; step: string; detail?: string }
  /** `autoPlayId` is started once by whoever shows the card first, and never stored. */
  | { kind: "sounds"; title: string; intro?: string; items: SoundItem[]; autoPlayId?: string; source?: string };

/** What a tool answers. */
export interface ToolAnswer {
  /** The chat text of the reply. */
  summary: string;
  payload: AgentPayload;
  followUpChips?: string[];
  /** Opens a page, once the answer stands in the conversation. */
  open?: () => void;
}

export interface AgentResult extends ToolAnswer {
  toolId: string;
}

export type MeasureMetric = "spo2" | "heart" | "health";

/** Nights that somebody asks for. */
export interface NightPeriod {
  days: number;
  /** The last of these nights. */
  endDate: string;
  /** What the user calls the nights; missing for a single night, which goes by its date. */
  periodName?: string;
}

export interface AgentToolArgs {
  /** What the ear for requests took the message for, when no rule knew its words. `text` is then the whole message. */
  heardAs?: RequestLabel;
  /** The part of the message that asked for the tool. */
  text?: string;
  /** The whole message, for a tool that reads the rest: "some rain, off in an hour". */
  message?: string;
  /** What the user has said in the conversation, newest first. */
  told?: readonly string[];
  days?: number;
  /** The last of the nights that are asked for; last night when absent. */
  endDate?: string;
  /** What the user calls the nights; missing for a single night. */
  periodName?: string;
  /** Other nights that those are compared with. */
  against?: NightPeriod;
  /** Nights are asked for that can't be known: the time is his own ("出差那几天", "换枕头以后"), or no table compares such days. */
  unclear?: "time" | "since" | "comparison";
  explainScores?: boolean;
  query?: string;
  /** What the ear heard asks for more than is shown: Velmo answers it in words, below the card. */
  question?: string;
  metric?: MeasureMetric;
}

/** What Velmo has just shown or done, for the message that goes on from it. */
export interface LastAnswer {
  /** The agent's or the creative tool that answered. */
  toolId: string;
  /** The words that asked for it, in full. */
  asked: string;
  payload?: AgentPayload;
  /** What she said with it. */
  said?: string;
  /** Nothing else was said since: "yes", "forget it" and bare words can only be about this. */
  isLatest?: boolean;
  /** What the user has said since. */
  since?: readonly string[];
  /** Velmo's newest words are a question: a bare word answers that. */
  hasAsked?: boolean;
  /** The night that was the last one then: at four o'clock another one is. */
  lastNight?: string;
  /** What was shown shortly before: "which of the two was better?" */
  before?: LastAnswer;
}

/**
 * What a message asks that only makes sense right after an answer, in full words: after last night's table, "那前天呢" is
 * "前天晚上睡得怎么样". Null for talk, and for whatever stands by itself.
 */
export type GoesOn = (message: string, last: LastAnswer) => string | null;

/** How people ask for a tool. */
export interface ToolRequest {
  /** Words that point to it, in the message around them. */
  finds: (text: string, message?: string) => boolean;
  /** The plain ways of asking for it: a clause that only talks about the matter must fit none of them. */
  plainly: { test: (text: string) => boolean };
  /** What the words tell it: those that ask for it, and the whole message around them. */
  read?: (text: string, message?: string) => AgentToolArgs;
  /** The message holds what is to be written down, such as a dream: the tool gets all of it. */
  mayBeLong?: true;
  /** What the ear for requests calls such wishes. */
  labels?: readonly RequestLabel[];
  /** Asks for it only when the message asks for nothing else: "I'm off to bed, turn off the sound". */
  inPassing?: RegExp;
}

/** Throws once the turn has ended; called before each step that the user would notice. */
export type AssertActive = () => void;

/** All of a tool: nobody else asks for its id. */
export interface AgentTool {
  id: string;
  /** The tool that it must be asked before; without one, it is asked last. */
  before?: string;
  request: ToolRequest;
  run(args: AgentToolArgs, assertActive?: AssertActive): Promise<ToolAnswer>;
  /** Whether its words stand as they are, or Velmo tells the same facts in its own way. */
  wording: "exact" | "rewritten";
  /** Its chips go on with what it began: those of Velmo's hour stay away. */
  keepsChips?: true;
  /** The heading in its report under which Velmo writes, and what it is told for that; null leaves the paragraph. */
  explain?: { heading: string; facts: (args: AgentToolArgs) => Promise<string | null> | string | null };
  /** "Show me this, then explain that": the tool shows, and Velmo explains. */
  isReadable?: true;
  /** Asked first about each message after its answer. */
  goesOn?: GoesOn;
  /** How the memory begins by which Velmo comes back to the answer the next day. */
  revisit?: string;
}
