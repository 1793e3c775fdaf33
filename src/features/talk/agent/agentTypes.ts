import type { MeasureMetric } from "./intents/agentIntent";

export type ReportSection =
  | { type: "heading" | "paragraph"; text: string }
  | { type: "bullets"; items: string[] }
  | { type: "metrics"; items: { label: string; value: string }[] }
  | { type: "table"; title?: string; columns: string[]; rows: string[][] };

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
  | { kind: "action"; action: string; message?: string; toolId?: string }
  | { kind: "progress"; step: string; detail?: string }
  /** `autoPlayId` is started once by whoever shows the card first, and never stored. */
  | { kind: "sounds"; title: string; intro?: string; items: SoundItem[]; autoPlayId?: string; source?: string };

export interface AgentResult {
  toolId: string;
  /** The chat text of the reply. */
  summary: string;
  payload: AgentPayload;
  followUpChips?: string[];
}

export interface AgentToolArgs {
  /** The part of the message that asked for the tool. */
  text?: string;
  days?: number;
  explainScores?: boolean;
  query?: string;
  metric?: MeasureMetric;
  thenMeasure?: boolean;
}

/** Throws once the turn has ended; called before each step that the user would notice. */
export type AssertActive = () => void;

export interface AgentTool {
  id: string;
  description: string;
  triggers: readonly string[];
  run(args: AgentToolArgs, assertActive?: AssertActive): Promise<AgentResult>;
}

/** What the screen lends to the chat. */
export interface AgentActionHandlers {
  onOpenDreamRecorder?: () => void;
  onOpenDevices?: () => void;
  onOpenShop?: () => void;
  onOpenSoundPlayer?: () => void;
  onOpenNightSchool?: () => void;
  insertTool?: (toolId: string) => void;
}
