import { useEffect, useSyncExternalStore } from "react";
import { createEmitter } from "@/core/emitter";
import { getSleepInsightScope, subscribeSleepInsightScope } from "@/features/user/account/insightScope";
import { type Pages, placePage } from "@/ui/pages";
import { useBackButton } from "@/ui/useBackButton";

declare module "@/ui/pages" {
  interface Pages {
    /** `onReturn` follows the way back from one night, to where it was asked for. */
    report: { nightDate?: string; onReturn?: () => void };
  }
}

/** The screens of the shell, which all stay mounted. The report has no place in the tab bar. */
export const TABS = ["home", "devices", "report", "companion", "discover", "shop"] as const;
export type TabName = (typeof TABS)[number];

interface Shell {
  tab: TabName;
  told: { [T in TabName]?: Pages[T] };
  /** Where the report's night was asked for. */
  cameFrom?: TabName;
}

const START: Shell = { tab: "home", told: {} };
const changes = createEmitter();
let shell = START;

function setShell(next: Shell): void {
  shell = next;
  changes.emit();
}

/** The tab bar's way; by name, `openPage` leads to a tab with what it is told. */
export const showTab = (tab: TabName): void => setShell({ ...shell, tab });

function openReport(report: Pages["report"] = {}): void {
  if (report.nightDate && !getSleepInsightScope()) return;
  const cameFrom = report.nightDate ? shell.tab : undefined;
  setShell({ tab: "report", told: { ...shell.told, report }, cameFrom });
}

function leaveReport(): void {
  const { told, cameFrom = "home" } = shell;
  setShell({ tab: cameFrom, told: { ...told, report: undefined } });
  told.report?.onReturn?.();
}

/** A night belongs to the account that asked for it. */
function forgetNight(): void {
  const { tab, told } = shell;
  if (told.report?.nightDate) setShell({ tab, told: { ...told, report: undefined } });
}

export function placeTabs(): void {
  for (const tab of TABS) placePage(tab, (told) => setShell({ ...shell, tab, told: { ...shell.told, [tab]: told } }));
  placePage("report", openReport);
}

/** The way back out of a tab's screen. */
export const leaveTab = (): void => (shell.cameFrom ? leaveReport() : showTab("home"));

/** Which of the screens is shown, and what each was told. Another account begins on the first. */
export function useTabs(): Pick<Shell, "tab" | "told"> {
  const { tab, told, cameFrom } = useSyncExternalStore(changes.subscribe, () => shell);
  useEffect(() => subscribeSleepInsightScope(forgetNight), []);
  useEffect(() => () => setShell(START), []);
  useBackButton(leaveReport, tab === "report" && cameFrom !== undefined);
  return { tab, told };
}
