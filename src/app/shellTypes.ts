export const SHELL_TABS = ["首页", "设备", "Velmo", "发现", "推荐"] as const;

/** The five tabs, and the report screen, which has none. */
export type ShellTab = (typeof SHELL_TABS)[number] | "报告";

/** A night that the report was asked to show, and the way back. */
export interface ReportNightRequest {
  scopeKey: string;
  nightDate: string;
  from: "home" | "history";
  returnTab: ShellTab;
}
