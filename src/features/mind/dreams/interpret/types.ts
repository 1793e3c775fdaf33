/*
 * Describes a kept reading and the profile around it, whose counts reach further back than its
 * list.
 */
import type { StructuredDreamInterpretation } from "@/features/mind/ai/dreamInterpret";

/** One dream that was read in three layers. */
export interface DreamInterpretSession extends StructuredDreamInterpretation {
  id: string;
  dreamText: string;
  mood: string;
  userGuess?: string;
  createdAt: string;
  localImageKeys: string[];
  isIncomplete: boolean;
  dispatched?: boolean;
  savedToDiary?: boolean;
}

export interface DreamInterpretProfile {
  /** Newest first. */
  sessions: readonly DreamInterpretSession[];
  /**
   * Counts layers, not dreams: a reading that names a motif twice adds two.
   */
  unlockedMotifs: Readonly<Record<string, number>>;
  totalInterprets: number;
  lastWeeklyEchoWeek?: string;
}
