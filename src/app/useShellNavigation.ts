import { useEffect, useEffectEvent, useState } from "react";
import { type CompanionIntent, emitCompanionIntent } from "@/features/talk/intents";
import { subscribeBackButton } from "@/platform/backButton";
import type { ReportNightRequest, ShellTab } from "./shellTypes";

interface Options {
  /** The current account's mark; none while no account is in. */
  scopeKey: string | null;
  setHistoryOpen: (open: boolean) => void;
}

/** Which of the six screens is shown, and how one leads to another. */
export function useShellNavigation({ scopeKey, setHistoryOpen }: Options) {
  const [activeTab, setActiveTab] = useState<ShellTab>("首页");
  const [reportNight, setReportNight] = useState<ReportNightRequest | null>(null);
  const requested = reportNight && reportNight.scopeKey === scopeKey ? reportNight : null;

  /** A screen's own request, by label; "社区" is Discover's former name. */
  function navigate(target: ShellTab | "history" | "社区") {
    if (target === "history") return setHistoryOpen(true);
    if (target === "报告") setReportNight(null);
    setActiveTab(target === "社区" ? "发现" : target);
  }

  function openCompanion(intent?: CompanionIntent) {
    emitCompanionIntent(intent);
    setActiveTab("Velmo");
  }

  function openNightAnalysis(nightDate: string, from: ReportNightRequest["from"]) {
    if (!scopeKey) return;
    setReportNight({ scopeKey, nightDate, from, returnTab: activeTab });
    setHistoryOpen(false);
    setActiveTab("报告");
  }

  function returnFromReport() {
    if (!requested) return;
    setReportNight(null);
    setActiveTab(requested.returnTab);
    if (requested.from === "history") setHistoryOpen(true);
  }

  const takesBack = activeTab === "报告" && requested !== null;
  const onBack = useEffectEvent(() => {
    returnFromReport();
    return true;
  });
  // Once for a report: a later subscription would come before that of a sheet above it.
  useEffect(() => (takesBack ? subscribeBackButton(() => onBack()) : undefined), [takesBack]);

  return {
    activeTab,
    setActiveTab,
    navigate,
    openCompanion,
    openNightAnalysis,
    returnFromReport,
    requestedNightDate: requested?.nightDate ?? null,
  };
}
