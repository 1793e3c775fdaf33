import type { ClassFeedGate } from "@/features/play/nightSchool/feedTypes";

/** The one thing on stage; `partial` is what of it has been written so far. */
export type ClassCue = { id: string } & (
  | { kind: "teacher" | "user"; text: string; partial: string }
  | { kind: "classmate"; alias: string; avatar: string; text: string; partial: string }
  | {
      kind: "lesson";
      fullTitle: string;
      fullBody: string;
      partialTitle: string;
      partialBody: string;
      cardIndex: number;
      totalCards: number;
    }
);

/** The lines above the answers, by what is asked. */
export type GateHints = Partial<
  Record<"hypothesis" | "prescription" | "seed" | "dataBeat" | "classCorner" | "homework", string>
>;

/** What a step of the class pays, once a day. */
export type RewardedGate = Extract<
  ClassFeedGate,
  "data_beat" | "lab_hypothesis" | "lab_prescription" | "homework" | "lab_seed" | "class_corner"
>;
