import type { ReactNode } from "react";
import type { QelNumbers } from "../qel/viewFields";

/** A place on the picture of a bed, as shares of its width and height, and the edge at which its reading stands. */
export interface PhotoMarker {
  id: string;
  x: number;
  y: number;
  side: "left" | "right";
}

export interface ReadingChip {
  label: string;
  value: string;
  /** Shown for the one place that matters now. */
  note: string;
}

export interface VitalSample {
  t: number;
  heart: number | undefined;
  breath: number | undefined;
}

/** What the views of all beds are given; they send nothing and keep nothing. */
export interface BedHomeProps {
  numbers: QelNumbers;
  /** Known only while the bed is live. */
  inBed?: boolean;
  /** HH:MM, when the last report of the night arrived; "" for none. */
  sleepAt: string;
  tab: string;
  onTab: (tab: string) => void;
  /** The bed's last report is fresh. */
  online?: boolean;
  connecting?: boolean;
  /** The bed has reported, but not lately. */
  stale?: boolean;
  firmware?: string;
  /** The controls of the selected tab. */
  children?: ReactNode;
}
