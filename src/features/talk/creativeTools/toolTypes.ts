import type { ComponentType } from "react";
import type { JsonRecord } from "@/core/read";
import type { GoesOn } from "@/features/talk/agent/agentTypes";
import type { RequestLabel } from "@/features/talk/agent/requests/learnt/requestLabels";
import type { Reading } from "@/features/talk/safety/types";

/** The name of a line icon. */
export type Glyph = keyof typeof import("@/ui/lineIcons");

/** How a tool is named, found and offered. */
export interface ToolWords {
  id: string;
  glyph: Glyph;
  /** The tool that it stands in front of; without one, it stands last. */
  before?: string;
  name: string;
  shortName: string;
  desc: string;
  /** The hint of its text field, where it differs from the usual one. */
  placeholder?: string;
  /** What asks for the tool after a verb such as "打开". */
  triggers: readonly string[];
  /** What asks for it without one. */
  plainly?: RegExp;
  /** What the ear for requests calls such wishes. */
  labels?: readonly RequestLabel[];
  /** What Velmo says when the tool opens: one of the two. */
  guides: readonly [string, string];
  /** The part of the tool sheet in which it stands; the "fun" ones are the sleep lab's. */
  tier: "core" | "sleep" | "creative" | "fun";
}

export interface ToolOption {
  key: string;
  label: string;
  caption?: string;
  glyph?: Glyph;
}

/** What a tool asks before it starts. */
export interface ToolForm {
  submit: string;
  /** Asks for a text first; the options are the ways of telling it again. */
  asksText?: true;
  options?: readonly ToolOption[];
  /** The hint of a field for a choice of the user's own. */
  ownChoice?: string;
  /** Figures in percent, in place of the description. */
  status?: Readonly<Record<string, number>>;
}

/** What a form hands over. */
export interface ToolPayload {
  text?: string;
  choice?: string;
  [more: string]: unknown;
}

export interface ToolFormProps {
  tool: ToolWords;
  /** What the form begins with: chosen by the message that opened it, or filled in before nothing came of it. */
  asked?: JsonRecord;
  /** Keeps what is filled in, for the next time that the form is drawn. */
  onFill: (filled: JsonRecord) => void;
  onSubmit: (payload: ToolPayload) => void;
}

/** What a tool draws itself. */
export interface ToolView {
  Form: ComponentType<ToolFormProps>;
}

/** What a finished card shows. */
export interface ToolResult {
  text: string;
  /** The button below, and what the tool needs to go on from here. */
  next?: { label: string; state: JsonRecord };
}

/** All of a creative tool: no card and no conversation asks for its id. */
export interface CreativeTool extends ToolWords {
  form: ToolForm | (() => Promise<ToolView>);
  /** How the ear is to read what the user writes into the tool; as plain words when left out. */
  reading?: Reading;
  /** All that the user himself wrote into a form that the tool draws. */
  wordsIn?(payload: ToolPayload): string;
  /** Why it can't begin now, said in place of opening it. */
  refusal?(): string | null;
  /** What she says in place of a guide, where a message needs another word. */
  guideFor?(message: string, told?: readonly string[]): string | null | Promise<string | null>;
  /** Asked first about each message after its card has opened. */
  goesOn?: GoesOn;
  /** What a request chooses besides the tool itself. `told` is what the user has said before it, newest first. */
  readRequest?(message: string, told?: readonly string[]): JsonRecord | Promise<JsonRecord>;
  /**
   * Does the tool's work. Never fails: what went wrong is told in the text. Null leaves the form for another try.
   * `isInDanger` is known only while it works: what can't be taken back waits for it.
   */
  run(payload: ToolPayload, isInDanger?: Promise<boolean>): Promise<ToolResult | null>;
  /** The form stays on the card while the tool runs, as under a page. */
  keepsForm?: true;
  goOn?(state: JsonRecord): ToolResult | null;
  /** Starts it from elsewhere in the app, where it needs no Velmo: she may be asleep. */
  startAlone?(): Promise<void>;
  /** Opens in place of the card, with these words when a message asked for it and when it was picked. */
  page?: { open: (message?: string) => void; asked: string; picked: string };
}
