/*
 * Describes a class as one feed of items in the order of its script, some spoken or shown and some
 * gates at which it waits. Each item names the segment it belongs to.
 */
import type { NightSchoolSegmentId } from "./switches";

/** The points at which a class waits for the user. */
export type ClassFeedGate =
  | "continue"
  | "data_beat"
  | "lab_hypothesis"
  | "lab_prescription"
  | "class_corner"
  | "homework"
  | "ceremony"
  | "lab_seed"
  | "finish"
  | "lesson_pattern"
  | "lesson_bottleneck"
  | "lesson_lever";

interface Item {
  id: string;
  phase: NightSchoolSegmentId;
}

/**
 * The common id and phase are joined to one of six shapes; checking kind tells TypeScript which
 * other fields exist.
 */
export type ClassFeedItem = Item &
  (
    | { kind: "divider"; label: string }
    | { kind: "teacher"; text: string; speak: boolean; llmSlot?: string; templateHint?: string }
    | { kind: "classmate"; text: string; alias: string; avatar: string; delayMs: number }
    | { kind: "lesson_card"; cardIndex: number; title: string; bodyLines: readonly string[] }
    | { kind: "gate"; gate: ClassFeedGate; lessonCardIndex?: number }
    | { kind: "user_echo"; text: string }
  );

export interface ClassFeedTimeline {
  script: readonly ClassFeedItem[];
  dataBeatOptions: readonly string[];
}
