import type { JsonRecord } from "@/core/read";
import type { BedHomeProps } from "../home/types";
import type { QelNumbers } from "../qel/viewFields";

/** True when it was done. */
export type Action = () => Promise<boolean>;

export interface PanelCommands {
  /** The control whose command is on its way: until then no other one is sent. */
  busyKey: string | null;
  /** True when the server took it; else the user was told why not. */
  sendIotService(service: string, params: JsonRecord): Promise<boolean>;
  /** Success is said only of an action that was done whole. */
  runPanelCommand(busyKey: string, action: Action, done?: string): Promise<boolean>;
}

/** What the controls of every bed are given. */
export interface Panel extends PanelCommands {
  sn: string;
  /** What the user calls it: 床垫. */
  noun: string;
  numbers: QelNumbers;
  /** The bed's last message on its state. */
  state: JsonRecord;
  /** When that message came, in words; null when none ever did. */
  reportedAt: string | null;
  isFast: boolean;
  setFast(isFast: boolean): void;
  onReprovision?: () => void;
}

export interface LayoutProps {
  panel: Panel;
  home: Omit<BedHomeProps, "tab" | "onTab" | "children">;
}

/** The bed's sides, as commands count them. */
export const SIDES = [
  { value: 0, label: "左侧" },
  { value: 1, label: "右侧" },
] as const;

export const flag = (value: number | undefined): boolean | undefined => (value === undefined ? undefined : value === 1);
