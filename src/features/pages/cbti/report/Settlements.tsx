/*
 * Shows the latest settlements of the plan, each with its decision, a summary of its nights and a
 * folded list of where each night came from. `Settlements` sorts and cuts, and `Settlement` takes
 * its lines from `settlementSources`.
 */
import { View } from "react-native";
import { settlementText } from "@/features/mind/cbti/copy/builders";
import type { CbtiPlan, CbtiSettlement } from "@/features/mind/cbti/types";
import { AppText } from "@/ui";
import { Folded } from "./Folded";
import { sectionStyles } from "./sectionStyles";
import { settlementSources } from "./settlementSources";

/**
 * Older settlements are left out here, with no link to them.
 */
const MOST_SHOWN = 6;

const Line = ({ children }: { children: string }) => <AppText style={sectionStyles.quiet}>{children}</AppText>;

function Settlement({ settlement, plan }: { settlement: CbtiSettlement; plan: CbtiPlan }) {
  // The summary lines stand open, while the nights go to `Folded` with `shown` at 0, so only the
  // link is seen at first.
  const { summary, nights } = settlementSources(settlement);
  return (
    <View style={sectionStyles.box}>
      <AppText style={sectionStyles.subtitle}>
        {settlement.kind === "initial" ? "基线回顾" : `第 ${settlement.planDay} 天 · 周回顾`}
      </AppText>
      <AppText style={sectionStyles.text}>{settlementText(settlement, plan)}</AppText>
      {summary.map((line) => (
        <Line key={line}>{line}</Line>
      ))}
      <Folded shown={0} label="每晚的来源" rows={nights.map((line) => <Line key={line}>{line}</Line>)} />
    </View>
  );
}

export function Settlements({ settlements, plan }: { settlements: CbtiSettlement[]; plan: CbtiPlan }) {
  // Sorted on a copy, so that the array from the shared state keeps its order. The highest plan
  // day comes first: days 7, 21 and 14 become 21, 14, 7.
  const latest = [...settlements].sort((a, b) => b.planDay - a.planDay).slice(0, MOST_SHOWN);
  if (!latest.length) return null;
  return (
    <View style={sectionStyles.block}>
      <AppText role="heading" style={sectionStyles.subtitle}>
        计划结算
      </AppText>
      {latest.map((settlement) => (
        <Settlement key={`${settlement.planDay}:${settlement.kind}`} settlement={settlement} plan={plan} />
      ))}
    </View>
  );
}
