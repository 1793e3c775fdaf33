import type { UserContextSnapshot } from "@/features/mind/insights/userContext/types";

const LONGEST = 3500;
const MAX_PREFERENCES = 12;

export function buildCompanionFactsBlock({ factsBlock, behaviors }: UserContextSnapshot): string {
  const { stress, correlations } = behaviors;
  const lines = [factsBlock];
  if (stress.hints.length) lines.push("", `【对话压力线索】${stress.hints.join("；")}`);
  if (correlations.length) {
    const headlines = correlations.slice(0, 3).map(({ headline }) => headline);
    lines.push("", `【睡眠关联】${headlines.join("；")}`);
  }
  const block = lines.join("\n");
  return block.length > LONGEST ? `${block.slice(0, LONGEST - 1)}…` : block;
}

export const projectCompanionSnapshot = (snapshot: UserContextSnapshot): UserContextSnapshot => ({
  ...snapshot,
  meta: { ...snapshot.meta, scene: "companion_chat" },
  preferences: snapshot.preferences.toSorted((a, b) => b.salience - a.salience).slice(0, MAX_PREFERENCES),
  factsBlock: buildCompanionFactsBlock(snapshot),
});
