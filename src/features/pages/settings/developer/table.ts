import type { StoredState } from "@/core/storedState";
import type { KitIcon } from "@/ui";
import type { DevSettings } from "./devSettings";

/** What a dialog says of a row's work. */
export type Outcome = readonly [title: string, message: string];

/** What is asked first, on a sheet: Android's dialogs have room for three buttons, and no other way out. */
export interface Menu {
  title: string;
  subtitle: string;
  groups: readonly { title: string; options: readonly { id: string; label: string }[] }[];
}

export interface DevRow {
  Icon: KitIcon;
  title: string;
  caption: string;
  destructive?: boolean;
  /** How the switch stands, for a row that has one. */
  isOn?: boolean;
  menu?: Menu;
  /** The words that stand in the row while a server is asked. */
  working?: string;
  /** Hears what was chosen in the menu. Rejects when the phone did not keep it. */
  act(choice: string): Promise<Outcome | undefined>;
}

export interface DevSection {
  title: string;
  rows(settings: DevSettings): readonly DevRow[];
}

/** What follows in the list; the first one follows the last, and whatever isn't in the list. */
export const nextOf = <T>(order: readonly T[], current: T): T =>
  order[(order.indexOf(current) + 1) % order.length] as T;

export function orFail(isKept: boolean): void {
  if (!isKept) throw new Error("not kept");
}

/** Fails unless a store was written, for work that doesn't answer that itself. */
export const expectKept = async <T>({ change }: Pick<StoredState<T>, "change">): Promise<void> =>
  orFail(await change((value) => value));
